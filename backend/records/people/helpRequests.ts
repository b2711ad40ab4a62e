/*
 * Keeps what users ask help for and carries each request from waiting to accepted or refused. New
 * ones enter through the table `HZXX`, whose check turns away incomplete forms. Decisions come
 * from the operator's command or from the rule for requests left waiting, and both go through
 * `decide`, which writes the state and tells the user. Visits are added by the operator's command
 * alone, and users read them through `HZHF`.
 */
import { isMobileNumber } from '../../../contract/numbers'
import { messageKinds } from '../../../contract/messages'
import { helpLimits, helpStates } from '../../../contract/people/feedback'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { refuse } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { operator } from '../../core/operator'
import { needed, text, whole } from '../../core/read'
import { limited } from '../../core/room'
import { schema } from '../../core/schema'
import { table } from '../forms/tables'
import { notifyUser, sentence } from '../messages/notifications'
import { dictionary, hasEntry } from '../system/dictionaries'
import { unlessPlayed } from '../system/unplayed'
import { whenClosing } from './closing'
import { needUser } from './users'

/** Users ask the platform to help somebody; what it does about that is noted visit by visit. */
schema('helpRequests', [
  `CREATE TABLE help_requests (
    id TEXT PRIMARY KEY,
    userid TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    type_help TEXT NOT NULL,
    age TEXT NOT NULL,
    help_express TEXT NOT NULL,
    contact_number TEXT NOT NULL,
    state INTEGER NOT NULL DEFAULT 0,
    does_it_help INTEGER NOT NULL DEFAULT 0,
    denial_reasom TEXT NOT NULL DEFAULT '',
    create_time TEXT NOT NULL
  ) STRICT;
  CREATE INDEX help_requests_of_user ON help_requests (userid);
  CREATE TABLE help_visits (
    id TEXT PRIMARY KEY,
    mutual_aid_id TEXT NOT NULL REFERENCES help_requests (id) ON DELETE CASCADE,
    userid TEXT NOT NULL,
    return_visit_content TEXT NOT NULL,
    create_time TEXT NOT NULL
  ) STRICT;
  CREATE INDEX help_visits_of_user ON help_visits (userid, mutual_aid_id)`,
  `CREATE INDEX help_requests_open ON help_requests (create_time) WHERE state = 0`,
])
// `help_visits_of_user` starts with `userid`, so it doesn't serve a search by `mutual_aid_id`
// alone, which deleting a request's visits comes down to.
schema('2026-12-25 12:33 helpRequests', ['CREATE INDEX help_visits_of_request ON help_visits (mutual_aid_id)'])
limited('help_requests', { of: 'userid', most: 20, within: '1d', full: '今天申请的次数已用完，请明天再试。' })
// Closing an account leaves its row in `users`, so the cascade on `userid` wouldn't fire. The
// visits go with their request through the cascade on `mutual_aid_id`.
whenClosing(({ id }) => void db.run('DELETE FROM help_requests WHERE userid = ?', id))

const { review, accepted, refused } = helpStates
dictionary('dict_hzxx_type_help', ['陪同就医', '代买代办', '家政清洁', '上门维修', '陪伴聊天'])
dictionary('dict_hzxx_state', [
  { value: review, text: '待审核' },
  { value: accepted, text: '已通过' },
  { value: refused, text: '未通过' },
])

/**
 * Feeds both the columns and what may be added; a new field here also needs its own rule in
 * `check`.
 */
const filledIn = ['type_help', 'age', 'help_express', 'contact_number'] as const
const rules = {
  table: 'help_requests',
  columns: ['userid', ...filledIn, 'state', 'does_it_help', 'denial_reasom', 'create_time'] as const,
  owner: ({ id }: { id: string }) => ({ userid: id }),
  texts: { type_help: 'dict_hzxx_type_help', state: 'dict_hzxx_state' },
  long: helpLimits,
}

table('HZXX', {
  ...rules,
  add: filledIn,
  // The -1 given to `whole` lies outside 0 to 150, so an age for which it is returned is refused,
  // while 0 passes for a baby.
  check({ type_help, age, help_express, contact_number }) {
    if (!hasEntry('dict_hzxx_type_help', type_help)) refuse('请选择求助事项。')
    const years = whole(age, -1)
    if (years < 0 || years > 150) refuse('请输入被帮助人的年龄。')
    needed(help_express, '请描述具体需要被帮助的内容。')
    if (!isMobileNumber(text(contact_number).trim())) refuse('请输入正确的联系电话。')
  },
})
// Same rows and owner as `HZXX`, but without `add` and `check`.
table('HZXQ', rules)
table('HZHF', {
  table: 'help_visits',
  columns: ['mutual_aid_id', 'return_visit_content', 'create_time'],
  owner: ({ id }) => ({ userid: id }),
  long: { return_visit_content: 1000 },
})

const tell = (userId: string, id: string, title: string, content: string) =>
  notifyUser(userId, {
    kind: messageKinds.user,
    title,
    content,
    door: ['查看详情', 'help-details', { id }],
    card: { kind: 'help', about: id, profile_picture: '/static/images/pages_mine/helpFeedback.png' },
  })

/**
 * An empty reason means yes. The present state isn't looked at, so a decision can be turned round
 * later: accepting after a refusal also empties `denial_reasom`. The request must exist, or
 * reading its `userid` fails.
 */
function decide(id: string, reason = '') {
  const decision = reason ? { state: refused, does_it_help: 2 } : { state: accepted, does_it_help: 1 }
  db.update('help_requests', id, { ...decision, denial_reasom: reason })
  const { userid } = db.one<{ userid: string }>('SELECT userid FROM help_requests WHERE id = ?', id)!
  if (reason) tell(userid, id, '您的求助申请未通过', sentence(reason))
  else tell(userid, id, '您的求助申请已通过', '我们会电话沟通具体情况，请注意保持电话畅通。')
}

// Passes on the id alone, because `decide` takes a second argument for the reason of a refusal.
unlessPlayed('2d', { table: 'help_requests', where: `state = ${review}`, since: 'create_time' }, (id) => decide(id))

operator(
  'POST help/PHONE',
  'What becomes of the help that the user has asked for, what has waited longest first: {"accept": true}, {"refuse": "why"} or {"visit": "what was done"}.',
  (sent) => {
    const user = needUser(sent.PHONE)
    const [reason, visit] = [text(sent.refuse), text(sent.visit)]
    const find = (which: string) =>
      db.one<{ id: string; state: number }>(
        `SELECT id, state FROM help_requests WHERE userid = ? AND ${which}`,
        user.id,
      )
    // With one request waiting and another accepted, a visit goes to the accepted one, while an
    // answer goes to the waiting one. If nothing is waiting, the latest request is taken, so an
    // earlier decision can still be changed. Ordering by id relies on ids that grow with time.
    const request =
      // Only who has been accepted was visited.
      (visit && !reason ? find(`state = ${accepted} ORDER BY id DESC`) : undefined) ??
      find(`state = ${review} ORDER BY id`) ??
      find('true ORDER BY id DESC') ??
      refuse('This user has asked for no help.')
    // `accept` itself isn't read: whatever comes without a reason accepts. That includes a visit
    // to somebody not accepted yet, who then gets two messages. An accepted request isn't accepted
    // again, so nobody is told twice.
    if (reason || request.state !== accepted) decide(request.id, reason)
    // When both are sent, the refusal wins and the visit isn't noted.
    if (reason || !visit) return
    // `userid` is the one who asked, not the visitor, since `HZHF` finds a user's visits by it.
    const about = { mutual_aid_id: request.id, userid: user.id }
    db.insert('help_visits', { id: newId(), ...about, return_visit_content: visit, create_time: now() })
    tell(user.id, request.id, '您的求助有了新进展', sentence(visit))
  },
)
