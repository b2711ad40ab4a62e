/*
 * Keeps the small tasks and one proof per user and task, and leads a proof from claim to reward. A
 * claim through the form `LQRW` has to pass `needClaimable` and starts as 已领取; saving the form
 * `RWPZJLB` hands it in, which needs attached pictures. From 待审核 it is passed, returned or failed,
 * either by the operator's command or, after a wait, by passing unjudged, and both ways go through
 * `proofs`, where the payment and the notices hang. A returned proof can be handed in again.
 * Closing an account deletes what was not paid and keeps what was.
 */
import { messageKinds } from '../../../contract/messages'
import type { PointsTask, PointsTaskProof, PointsTaskState } from '../../../contract/tasks/points'
import type { Caller } from '../../core/caller'
import { centsOf, yuan } from '../../core/cents'
import { after, now } from '../../core/clock'
import { db, type Value } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { life } from '../../core/life'
import { earn, repaidInWords } from '../../core/movements'
import { isSwitchedOn, operator } from '../../core/operator'
import { allOf, containing, fields, list, needed, page, text, whole } from '../../core/read'
import { schema } from '../../core/schema'
import { detach, filesOf } from '../files/attachedFiles'
import { describe, field, needed as filled } from '../forms/descriptions'
import { table } from '../forms/tables'
import { momentInWords, notifyUser, type Notice } from '../messages/notifications'
import { finishCards, standingCard } from '../messages/processingCards'
import { mayGiveUp, whenClosing } from '../people/closing'
import { accountsBefore } from '../people/formerNumbers'
import { contact } from '../people/hr'
import { unlessPlayed } from '../system/unplayed'
import { pathOf } from '../messages/pagePaths'

/** Small tasks that the platform pays by itself, and what users hand in for them. */
schema('pointsTasks', [
  `CREATE TABLE points_tasks (
    id TEXT PRIMARY KEY,
    create_time TEXT NOT NULL,
    title TEXT NOT NULL,
    briefly TEXT NOT NULL,
    cents INTEGER NOT NULL CHECK (cents > 0),
    places INTEGER NOT NULL DEFAULT 0,
    starting_time TEXT NOT NULL,
    end_time TEXT NOT NULL,
    task_type TEXT NOT NULL,
    mission_requirements TEXT NOT NULL,
    feedback_request TEXT NOT NULL,
    contact_type TEXT NOT NULL,
    contact_details TEXT NOT NULL,
    contact_name TEXT NOT NULL,
    logo TEXT NOT NULL DEFAULT ''
  ) STRICT;
  CREATE INDEX points_tasks_by_end ON points_tasks (end_time);
  CREATE TABLE points_proofs (
    id TEXT PRIMARY KEY,
    create_time TEXT NOT NULL,
    userid TEXT NOT NULL,
    fk_bu_integral_task_id TEXT NOT NULL REFERENCES points_tasks (id),
    task_type TEXT NOT NULL,
    title TEXT NOT NULL,
    state TEXT NOT NULL,
    feedback_content TEXT,
    voucher_picture TEXT NOT NULL DEFAULT '[]',
    UNIQUE (userid, fk_bu_integral_task_id)
  ) STRICT;
  CREATE INDEX proofs_of_task ON points_proofs (fk_bu_integral_task_id)`,
  `ALTER TABLE points_proofs ADD COLUMN hand_in_time TEXT;
  CREATE INDEX proofs_to_judge ON points_proofs (hand_in_time) WHERE state = '待审核'`,
])

/**
 * Apart from `steps`, the names here are columns of `points_tasks`, because `offerSmallTask`
 * spreads them into the insert. A new field needs a column of the same name.
 */
export interface SmallTask {
  title: string
  briefly: string
  cents: number
  /** 0: whoever likes may take part. */
  places: number
  task_type: string
  /** HTML. */
  steps: string[]
  feedback_request: string
  logo?: string
}

/** The platform offers everybody another one. */
export function offerSmallTask({ steps, ...task }: SmallTask, end_time: string, starting_time = now()) {
  // `create_time` is the start, not the moment of the call, so a task offered ahead carries its
  // future start in both columns. Until then `needClaimable` refuses it.
  const id = newId()
  db.insert('points_tasks', {
    ...task,
    id,
    create_time: starting_time,
    starting_time,
    end_time,
    mission_requirements: `<ol>${steps.map((step) => `<li>${step}</li>`).join('')}</ol>`,
    contact_type: '微信',
    contact_details: contact.wechat_number,
    contact_name: '专属HR',
  })
  return id
}

/** Whether the page where they are offered has something to show. What is handed in is judged by a command. */
export const hasSmallTasks = () =>
  isSwitchedOn() && !!db.one('SELECT 1 FROM points_tasks WHERE end_time > ? LIMIT 1', now())

type TaskRow = Omit<PointsTask, 'image_logo'> & { logo: string }

/** Tasks as they stand for one user; the time and the user's id come first among the values. */
const tasksFor = (join: 'JOIN' | 'LEFT JOIN', where: string) =>
  `SELECT task.id, task.create_time, task.title, briefly, cents / 100.0 AS complete_earnings, places AS number_submissions,
     (SELECT count(*) FROM points_proofs AS other WHERE other.fk_bu_integral_task_id = task.id AND other.state <> '未通过') AS already_number_submissions,
     end_time < ? AS is_it_over, coalesce(state, '') AS state, logo, starting_time, end_time, task.task_type,
     mission_requirements, feedback_request, contact_type, contact_details, contact_name AS fk_basic_staff_id_name,
     coalesce(proof.id, '') AS task_id
   FROM points_tasks AS task ${join} points_proofs AS proof ON fk_bu_integral_task_id = task.id AND userid = ?
   WHERE ${where}`

const asTask = ({ logo, ...task }: TaskRow): PointsTask =>
  ({ ...task, image_logo: logo ? [{ thumbUrl: logo }] : [] }) as PointsTask

function tasksPage(sent: { pageNo?: unknown; pageSize?: unknown }, sql: string, ...values: Value[]) {
  const found = page<TaskRow>(sent, sql, ...values)
  return { ...found, records: found.records.map(asTask) }
}

/**
 * A list of one task, or an empty one for an unknown id. The outer join keeps a task that the user
 * has not claimed, with `state` and `task_id` empty, and one proof per user and task keeps it from
 * appearing twice.
 */
const taskFor = (caller: Caller, id: unknown) =>
  db.all<TaskRow>(tasksFor('LEFT JOIN', 'task.id = ?'), now(), caller.id, text(id)).map(asTask)

endpoint('POST /space/station/task/id', { for: 'user' }, (caller, sent) => taskFor(caller, sent.id))

endpoint('POST /space/station/all/task', { for: 'user' }, (caller, sent) => {
  const running = whole(sent.is_it_over) === 0
  // The exact opposite of `is_it_over` in `tasksFor`: a task that ends at this very moment still
  // counts as running in both.
  const where = `end_time ${running ? '>=' : '<'} ? ORDER BY task.id DESC`
  // While the platform is switched off, the inner join leaves just the tasks that the user has
  // claimed before. The values follow the question marks: the time for `is_it_over`, the user for
  // the join, the time again for the filter.
  return tasksPage(sent, tasksFor(isSwitchedOn() ? 'LEFT JOIN' : 'JOIN', where), now(), caller.id, now())
})

/**
 * Column names can't be bound as values, so what a search names is looked up here and never put
 * into the SQL itself. `title` needs its table, since tasks and proofs both have one.
 */
const searched = new Map([
  ['title', 'task.title'],
  ['state', 'state'],
  ['briefly', 'briefly'],
])

/** Of a search any filter has to fit: the same text is looked for everywhere. */
function searchOf(given: string): { where: string; values: Value[] } {
  let wishes: unknown
  try {
    wishes = JSON.parse(given || '[]')
  } catch {
    return refuse('搜索条件无法识别。')
  }
  const filters = list(wishes).map(fields)
  if (!filters.length) return { where: 'true', values: [] }
  // A single unknown field refuses the whole search, rather than being dropped and leaving a
  // search wider or narrower than asked.
  const columns = filters.map(({ fieldName }) => searched.get(text(fieldName)) ?? refuse('不支持按这个字段搜索。'))
  // The brackets keep the ORs together when the filter on the state is added with AND. Filters on
  // `title` and `state` give two LIKEs and two values in the same order; `compareSymbols` is not
  // read.
  return {
    where: `(${columns.map((column) => `${column} LIKE ? ESCAPE '\\'`).join(' OR ')})`,
    values: filters.map(({ value }) => containing(value)),
  }
}

endpoint('POST /space/station/user/task', { for: 'user', long: { searchFields: 1500 } }, (caller, sent) => {
  const state = text(sent.state)
  const ofState = !state || state === '全部' ? { where: 'true', values: [] } : { where: 'state = ?', values: [state] }
  const found = searchOf(text(sent.searchFields))
  const sql = tasksFor('JOIN', `${found.where} AND ${ofState.where} ORDER BY proof.id DESC`)
  // The order must stay that of the question marks: time and user from `tasksFor`, then the
  // searched texts, then the state, which has no value when 全部 or nothing was sent.
  return tasksPage(allOf(sent), sql, now(), caller.id, ...found.values, ...ofState.values)
})

/** Why the user can't take part, if there is a reason. */
function needClaimable(caller: Caller, id: unknown) {
  const [task] = taskFor(caller, id)
  if (!task) return refuse('没有找到这个任务，请返回后重试。')
  // The proofs of earlier accounts with the same phone count as well. Paid ones outlive the
  // closing of an account, so whoever comes back under a new id is still refused.
  const earlier = `SELECT 1 FROM points_proofs WHERE fk_bu_integral_task_id = ? AND userid IN (SELECT value FROM json_each(?))`
  if (task.state || db.one(earlier, task.id, JSON.stringify(accountsBefore(caller.phone))))
    refuse('您已经领取过这个任务。')
  if (!isSwitchedOn()) refuse('小任务还没有开通，请先看看其他工作。')
  if (task.is_it_over) refuse('任务已结束，不能再领取。')
  if (task.starting_time > now()) refuse('任务还没有开始，请稍后再来。')
  // 0 places means no limit. Proofs in 未通过 are not counted, so a failed one frees its place for
  // somebody else, though not for the same user, whose row remains: with 2 places, one passed and
  // one failed, 1 is still free.
  if (task.number_submissions && task.already_number_submissions >= task.number_submissions)
    refuse('名额已满，请看看其他任务。')
  return task
}

// Writes nothing and holds no place. Somebody else may take the last one before the claim arrives,
// which is why `LQRW` checks again.
endpoint('POST /space/station/check/task', { for: 'user' }, (caller, sent) => {
  needClaimable(caller, sent.fk_bu_integral_task_id)
  return null
})

/**
 * Shared by the three forms below through `proofsOf`. `hand_in_time` is not listed, whereas the
 * endpoint for a single proof selects the whole row.
 */
const columns = [
  'create_time',
  'userid',
  'fk_bu_integral_task_id',
  'task_type',
  'title',
  'state',
  'feedback_content',
  'voucher_picture',
]
/** With who has handed it in, as they are called today. */
const readProof = (row: Record<string, unknown> & { id: string }) => ({
  ...row,
  ...('userid' in row &&
    db.one('SELECT realname AS name, phone AS phone_number FROM users WHERE id = ?', text(row.userid))),
  ...('voucher_picture' in row && { voucher_picture: JSON.parse(text(row.voucher_picture, '[]')) as unknown }),
})
const proofsOf = { table: 'points_proofs', columns, owner: ({ id }: Caller) => ({ userid: id }), read: readProof }

table('LQRW', {
  ...proofsOf,
  add: ['fk_bu_integral_task_id'],
  defaults: () => ({ state: '已领取' satisfies PointsTaskState }),
  // Title and type are copied from the task as it is stored, not from what was sent. The copy lets
  // notices name the task without reading it again.
  check(claim, caller) {
    const { title, task_type } = needClaimable(caller, claim.fk_bu_integral_task_id)
    return { title, task_type }
  },
})

table('RWPZSH', proofsOf)
endpoint('POST /space/station/user/task/info', { for: 'user' }, (caller, sent) =>
  db
    .all<PointsTaskProof>(
      'SELECT * FROM points_proofs WHERE userid = ? AND fk_bu_integral_task_id = ?',
      caller.id,
      text(sent.fk_bu_integral_task_id),
    )
    .map((row) => readProof(row) as PointsTaskProof),
)

interface Proof {
  id: string
  userid: string
  fk_bu_integral_task_id: string
  title: string
  state: PointsTaskState
  create_time: string
}
/**
 * The form below gives its photo field this same name. If the two differed, `picturesOf` would
 * find nothing and no proof could be handed in.
 */
const pictures = 'file_rwpz'
const picture = '/static/images/pages_mine/rw.png'

const picturesOf = ({ id, userid }: Proof) => filesOf({ id: userid, staffId: '' }, pictures, id)

/**
 * The pictures are looked up before anything else changes, so a refusal leaves the cards standing.
 * Both kinds are finished, as the proof may come from a first claim or from a return that was
 * announced. `hand_in_time` is set anew each time, so a second proof gets its full wait.
 */
function handIn(proof: Proof) {
  const files = picturesOf(proof)
  if (!files.length) refuse('请上传完成任务的凭证图片。')
  finishCards(proof.userid, 'pointsWork', proof.id)
  finishCards(proof.userid, 'pointsNews', proof.id)
  return { voucher_picture: JSON.stringify(files.map(({ fileSrc }) => ({ fileSrc }))), hand_in_time: now() }
}

/**
 * Read when it is paid, not when the place is claimed, so the amount in the task at that moment
 * counts. The foreign key guarantees that the task exists.
 */
const rewardOf = ({ fk_bu_integral_task_id: id }: Proof) =>
  db.one<{ cents: number }>('SELECT cents FROM points_tasks WHERE id = ?', id)!.cents

const roadTo = (taskId: string) => pathOf(['taskDetail', { id: taskId }])

/**
 * `more` is spread last, so it can replace the card as well as add to the notice; `setAside` turns
 * the card off that way.
 */
const tell = ({ id, userid, title: task }: Proof, title: string, content: string, more: Partial<Notice> = {}) =>
  notifyUser(userid, {
    kind: messageKinds.user,
    title,
    content: `“${task}”${content}`,
    card: { kind: 'pointsNews', about: id, profile_picture: picture },
    ...more,
  })

/**
 * The next proof begins without the pictures that were no proof; the record still names them. What is to be done once
 * more, a standing card says while the task runs.
 */
function setAside(proof: Proof) {
  // Without this the old pictures would still be attached, and the proof could be handed in again
  // unchanged.
  detach(picturesOf(proof))
  const id = proof.fk_bu_integral_task_id
  const isRunning = db.one('SELECT 1 FROM points_tasks WHERE id = ? AND end_time > ?', id, now())
  // While the task runs, the `pointsWork` card already asks for a new proof, and a second card
  // would say the same. Once it is over that card no longer appears, so the notice keeps its own
  // and gets a way to the task.
  const way: Partial<Notice> = isRunning ? { card: false } : { door: ['去完成', 'taskDetail', { id }] }
  tell(proof, '小任务被退回', '的凭证没有通过审核，请重新提交。', way)
}

function pay(proof: Proof) {
  const { id, userid: user, title: remark } = proof
  const cents = rewardOf(proof)
  const arrived = earn({ key: id, cents, user, by: 'reward', title: '任务奖励', remark })
  tell(proof, '小任务已通过', `已通过审核，${yuan(cents)}元奖励已转入可提现余额${repaidInWords(...arrived)}。`)
}

/**
 * 已通过 and 未通过 lead nowhere, so a reward is paid from 待审核 alone and once per proof. The user can
 * ask for "hand in" only, and just for their own proof; the three judgements belong to "time" and
 * are reached through `pass`.
 */
const proofs = life(
  { table: 'points_proofs', column: 'state', who: { talent: ({ userid }: Proof, me: Caller) => userid === me.id } },
  [
    { from: ['已领取', '退回'], request: 'hand in', who: 'talent', to: '待审核', does: handIn },
    { from: '待审核', request: 'pass', who: 'time', to: '已通过', does: pay },
    { from: '待审核', request: 'return', who: 'time', to: '退回', does: setAside },
    {
      from: '待审核',
      request: 'fail',
      who: 'time',
      to: '未通过',
      does: (proof) => tell(proof, '小任务未通过', '没有通过审核，不能再提交。'),
    },
  ],
)

/**
 * Has the same condition as the partial index `proofs_to_judge`, which holds just the waiting
 * proofs, by the time they were handed in.
 */
const toJudge = { table: 'points_proofs', where: "state = '待审核'", since: 'hand_in_time' }
unlessPlayed('1d', toJudge, (id) => proofs.pass(id, 'pass'))

/** Claimed places are work, too, until its time is over. */
standingCard('pointsWork', ({ id }) =>
  db
    .all<Proof & { end_time: string }>(
      `SELECT proof.*, end_time FROM points_proofs AS proof JOIN points_tasks AS task ON task.id = fk_bu_integral_task_id
       WHERE userid = ? AND state IN ('已领取', '退回') AND end_time > ?`,
      id,
      now(),
    )
    .map(({ id: about, fk_bu_integral_task_id: taskId, title, state, end_time, create_time }) => ({
      about,
      task_start_time: create_time,
      title: state === '退回' ? '请重新提交小任务' : '请完成领取的小任务',
      task_content: `请在${momentInWords(end_time)}前完成“${title}”，并上传凭证。`,
      profile_picture: picture,
      task_end_time: end_time,
      button_name: '去完成',
      button_path: roadTo(taskId),
    })),
)

table('RWPZJLB', {
  ...proofsOf,
  edit: ['feedback_content'],
  long: { feedback_content: 500 },
  // Saving the explanation is what hands the proof in; there is no separate request for it. From
  // 待审核 or a final state there is no such step.
  stored: ({ id }, caller) => void proofs.ask(caller, id, 'hand in'),
})

describe('RWPZJLB', () => ({
  tableInfo: { code: 'RWPZJLB', name: '完成反馈' },
  formFields: [
    {
      type: '任务凭证',
      children: [
        field('', '凭证图片', 'photo', {
          ...filled,
          inputValueAddress: pictures,
          inputValueRange: 'voucher',
          inputDefaultValue: 6,
        }),
        field('feedback_content', '完成说明', 'textarea', { ...filled, attributeLength: 500 }),
      ],
    },
  ],
  listFields: [],
  elementsConfig: [{ elementId: 'btn-save', elementName: '提交' }],
}))

/**
 * What is still being judged, in cents, and 0 when there is nothing, as the sum of no rows would
 * be null.
 */
const toCome = ({ id }: Pick<Caller, 'id'>) =>
  db.one<{ cents: number }>(
    `SELECT coalesce(sum(cents), 0) AS cents
     FROM points_proofs AS proof JOIN points_tasks AS task ON task.id = fk_bu_integral_task_id
     WHERE userid = ? AND state = '待审核'`,
    id,
  )!.cents

mayGiveUp({
  name: '审核中的小任务奖励',
  // 0 becomes undefined, so that somebody without waiting rewards has no amount to give up.
  cents: (caller) => toCome(caller) || undefined,
  // With the waiting proofs gone `toCome` is 0, and the closing below no longer refuses.
  giveUp: ({ id }) => void db.run("DELETE FROM points_proofs WHERE userid = ? AND state = '待审核'", id),
})

/** What was paid stays known, without what was shown for it: nobody is paid anew who comes back. */
whenClosing(({ id }) => {
  // This has to come before the deletion, which would take the waiting proofs, and the rewards
  // still to come, along with the rest.
  const cents = toCome({ id })
  if (cents) refuse(`您提交的小任务还在审核，请等${yuan(cents)}元奖励到账并提现后再注销。`)
  db.run("DELETE FROM points_proofs WHERE userid = ? AND state <> '已通过'", id)
  // After the deletion just the paid proofs are left, so this needs no condition on the state. The
  // rows themselves stay for `needClaimable` to find.
  db.run("UPDATE points_proofs SET feedback_content = NULL, voucher_picture = '[]' WHERE userid = ?", id)
})

operator(
  'POST points-tasks',
  'Offers everybody a small task, which the platform pays: {"title": "…", "briefly": "…", "amount": "8.00", "steps": ["…"], "proof": "…"}, for 14 "days", any number of "places" and of the "kind" 体验 unless you say so.',
  (sent) => {
    const steps = list(sent.steps)
      .map((step) => text(step))
      .filter(Boolean)
    // An amount of 0 is refused here with a message; the table's own check on `cents` would reject
    // it as well, but as a database error.
    const cents = centsOf(sent.amount)
    if (!cents) refuse('Give the "amount" that it pays.')
    if (!steps.length) refuse('Give its "steps".')
    const task = {
      title: needed(sent.title, 'Give the "title".'),
      briefly: text(sent.briefly),
      cents,
      places: whole(sent.places),
      task_type: text(sent.kind) || '体验',
      steps,
      feedback_request: needed(sent.proof, 'Say what has to be handed in as "proof".'),
    }
    // 0 days count as not given: 3 make `3d`, 0 makes `14d`.
    return { id: offerSmallTask(task, after(`${whole(sent.days) || 14}d`)) }
  },
)

operator(
  'POST points-task/PHONE',
  'Judges what a user has handed in last for a points task: {"answer": "pass"}, "return" or "fail".',
  ({ PHONE, answer }) => {
    const proof = db.one<{ id: string }>(
      `SELECT points_proofs.id FROM users JOIN points_proofs ON userid = users.id
       WHERE phone = ? AND points_proofs.state = '待审核' ORDER BY points_proofs.id DESC LIMIT 1`,
      needed(PHONE, 'Whose proof?'),
    )
    if (!proof) return refuse('Nothing of this user waits for a review.')
    // The answer is matched against the three judgements, so "hand in" can't be requested from
    // here, although `proofs` knows it.
    const request =
      (['pass', 'return', 'fail'] as const).find((one) => one === answer) ??
      refuse('Answer "pass", "return" or "fail".')
    return { state: proofs.pass(proof.id, request).state }
  },
)
