/*
 * Keeps what talents think of a task and the replies below it. `evaluateMerchant` turns a talent's
 * stars into one average, stores it through `addEvaluation` and tells the merchant. The lists read
 * evaluations by filter, each with its first replies, and `repliesTo` also serves the full thread.
 * Names and photos are looked up at reading time, so rows hold only ids. A new reply passes the
 * checks on its content, its writer and its respondent before `addReply` stores it.
 */
import { disputeLimits } from '../../../contract/disputes/complaints'
import { goodFrom, longestReply, type CommentReply, type Evaluation } from '../../../contract/tasks/evaluations'
import { longestEvaluation, type EvaluationSummary } from '../../../contract/tasks/reviews'
import type { Caller } from '../../core/caller'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { needed, page, text, whole } from '../../core/read'
import { limited } from '../../core/room'
import { schema } from '../../core/schema'
import { say } from '../disputes/dialogue'
import { addressesOf } from '../files/addresses'
import { readAbout, type Notice } from '../messages/notifications'
import { givenIn, starsOf } from './ratings'
import { listForMany } from './reviews'
import { tellMerchant } from './takeNotices'
import type { Take } from './takes'

/** What talents think of a task, and what is said under it. */
schema('evaluations', [
  `CREATE TABLE evaluations (
    id TEXT PRIMARY KEY,
    task_id TEXT NOT NULL,
    merchant_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    stars REAL NOT NULL CHECK (stars BETWEEN 1 AND 5),
    content TEXT NOT NULL,
    attachment TEXT NOT NULL DEFAULT '',
    create_time TEXT NOT NULL
  ) STRICT;
  CREATE INDEX evaluations_of_task ON evaluations (task_id, create_time);
  CREATE TABLE evaluation_replies (
    id TEXT PRIMARY KEY,
    evaluation_id TEXT NOT NULL REFERENCES evaluations (id) ON DELETE CASCADE,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    respondent_id TEXT REFERENCES users (id) ON DELETE SET NULL,
    content TEXT NOT NULL,
    create_time TEXT NOT NULL
  ) STRICT;
  CREATE INDEX replies_of_evaluation ON evaluation_replies (evaluation_id, create_time)`,
  `ALTER TABLE evaluations ADD COLUMN aspects TEXT NOT NULL DEFAULT '';
  CREATE INDEX evaluations_of_merchant ON evaluations (merchant_id, stars)`,
])
// Counted for each user under each evaluation, so a busy thread doesn't use up what somebody can
// write elsewhere.
limited('evaluation_replies', {
  of: ['evaluation_id', 'user_id'],
  most: 200,
  within: '1d',
  full: '今天回复的次数已用完，请明天再试。',
})

const evaluationsTab = 3
const firstReplies = 2

/** The stars of each filter of the list. */
const classes = ['1 AND 5', `${goodFrom} AND 5`, '3 AND 3.99', '1 AND 2.99']

/** The task's merchant speaks as a business, everybody else as themselves. */
const nameOf = (id: string) =>
  `coalesce((SELECT shown_name FROM merchants WHERE merchants.id = ${id} AND ${id} = merchant_id),
    (SELECT realname FROM users WHERE users.id = ${id}))`
/**
 * As in `nameOf`, `id` is pasted into the SQL, so it has to be a column name written in this code.
 * The query around it must offer the evaluation's `merchant_id`. Whoever is neither this merchant
 * nor linked to staff gets null.
 */
const photoOf = (id: string) =>
  `coalesce((SELECT shown_avatar_url FROM merchants WHERE merchants.id = ${id} AND ${id} = merchant_id),
    (SELECT photo FROM staff JOIN users ON staff_id = staff.id WHERE users.id = ${id}))`

/**
 * Oldest first, with the id to settle equal times. The join is there for `merchant_id`, which
 * decides whether a writer is shown as the business.
 */
const repliesTo = (evaluationId: string, sent: { pageNo?: unknown; pageSize?: unknown }) =>
  page<CommentReply>(
    sent,
    `SELECT reply.id, evaluation_id AS topLevelId, 2 AS level, reply.content, reply.create_time AS createTime,
       reply.user_id AS replyUserUserId,
       ${nameOf('reply.user_id')} AS replyUserUserName,
       ${photoOf('reply.user_id')} AS replyUserUserAvatar,
       respondent_id AS respondentUserId,
       ${nameOf('respondent_id')} AS respondentUserName,
       ${photoOf('respondent_id')} AS respondentUserAvatar
     FROM evaluation_replies AS reply JOIN evaluations ON evaluations.id = evaluation_id
     WHERE evaluation_id = ? ORDER BY reply.create_time, reply.id`,
    evaluationId,
  )

endpoint('GET /merchant/tasks/findTaskUserByStatus', { for: 'user' }, (caller, sent) => {
  // The same request serves the other tabs, which list something else and are answered elsewhere.
  if (whole(sent.tabType) !== evaluationsTab) return listForMany(caller, sent)
  // `tasksId` is also the key in the door of the notice that `evaluateMerchant` sends, so both
  // have to change together.
  readAbout(caller, 'tasksId', text(sent.taskId))
  // An unknown `eType` falls back to the first class, which holds all. Averages from
  // `evaluateMerchant` have one decimal, so none drops into the gap between 2.99 and 3.
  const found = page<Evaluation>(
    sent,
    `SELECT id, create_time AS time, stars AS starRating, content, attachment,
       ${nameOf('user_id')} AS nickname, ${photoOf('user_id')} AS avatar
     FROM evaluations WHERE task_id = ? AND stars BETWEEN ${classes[whole(sent.eType)] ?? classes[0]}
     ORDER BY create_time DESC, id DESC`,
    text(sent.taskId),
  )
  // One more query for each evaluation on the page. It fetches two replies, while the total in
  // `childPage` still counts all of them.
  const withReplies = (one: Evaluation) => ({ ...one, childPage: repliesTo(one.id, { pageSize: firstReplies }) })
  return { ...found, records: found.records.map(withReplies) }
})

endpoint('GET /common/tasks/findCommentReplyRecord', { for: 'user' }, (_, sent) =>
  repliesTo(text(sent.topLevelId), sent),
)

/**
 * Taking part means having evaluated the task or being the merchant of an evaluation of it.
 */
const tookPart = ({ id }: Caller, taskId: string) =>
  !!db.one('SELECT 1 FROM evaluations WHERE task_id = ? AND ? IN (user_id, merchant_id)', taskId, id)

/** Whom a reply answers is somebody who has written under the same evaluation, or its evaluator. */
const wroteHere = (userId: string, evaluationId: string) =>
  !!db.one(
    `SELECT 1 FROM evaluations WHERE id = ? AND user_id = ?
     UNION SELECT 1 FROM evaluation_replies WHERE evaluation_id = ? AND user_id = ?`,
    evaluationId,
    userId,
    evaluationId,
    userId,
  )

/** Whoever hears nothing from the server sends it again. */
function isLastWord({ evaluation_id, ...reply }: NewReply) {
  // Compares with the last reply of the whole thread, not of this user: once somebody else has
  // written, the same words count as new. Two replies without a respondent match too, as both have
  // null.
  const last = db.one<NewReply>(
    'SELECT user_id, respondent_id, content FROM evaluation_replies WHERE evaluation_id = ? ORDER BY create_time DESC, id DESC LIMIT 1',
    evaluation_id,
  )
  return last?.user_id === reply.user_id && last.respondent_id === reply.respondent_id && last.content === reply.content
}

/** The same request answers a complaint, which isn't read by others. */
const toComplaint = 1

endpoint(
  'GET /common/tasks/replyToComplaint',
  { for: 'user', long: { content: longestReply, replyContent: disputeLimits.content, picture: 3000 } },
  (caller, sent) => {
    // Comes first because nothing below applies: the id belongs to a complaint, and the text is in
    // `replyContent` with a limit of its own.
    if (whole(sent.type) === toComplaint) {
      say(caller, sent.topLevelId, sent.replyContent, sent.picture)
      return null
    }
    const content = needed(sent.content, '请输入回复内容。')
    const evaluation =
      db.one<{ id: string; task_id: string }>(
        'SELECT id, task_id FROM evaluations WHERE id = ?',
        text(sent.topLevelId),
      ) ?? refuse('没有找到这条评价，可能已被删除。')
    if (!tookPart(caller, evaluation.task_id)) refuse('只有参与该工作的用户可以回复。')
    // Only the respondent's id is used. The name and photo that are sent along are ignored, as
    // `repliesTo` looks them up.
    const respondent = text(sent.respondentUserId)
    if (respondent && !wroteHere(respondent, evaluation.id)) refuse('您回复的用户不在该评价中。')
    const reply = { evaluation_id: evaluation.id, user_id: caller.id, respondent_id: respondent || null, content }
    // A repeated request succeeds without a second row, so the sender sees the same answer as the
    // first time.
    if (!isLastWord(reply)) addReply(reply)
    return null
  },
)

interface NewEvaluation {
  task_id: string
  merchant_id: string
  user_id: string
  /** 1 to 5; an average may have a decimal. */
  stars: number
  content: string
  attachment?: string
  /** Comma-joined: what the average was made of. */
  aspects?: string
  create_time?: string
}

/**
 * A `create_time` in `given` replaces the present, as it is spread last. Leave the key out rather
 * than passing undefined, which would replace it as well.
 */
export function addEvaluation(given: NewEvaluation) {
  const id = newId()
  db.insert('evaluations', { id, create_time: now(), ...given })
  return id
}

/**
 * The numbers under which the entries of `evaluateList` are found: one text, one set of pictures
 * and four ratings.
 */
const [textType, pictureType, aspectTypes] = [1, 2, [3, 4, 5, 6]]
const [longestText, mostPictures] = [longestEvaluation.alone, 3]

/** What a talent thinks of the merchant they have worked for. The average is the server's own. */
export function evaluateMerchant(take: Take, evaluateList: unknown) {
  const { task_id, merchant_id, user_id } = take
  const given = givenIn(evaluateList)
  // The order of `aspectTypes` is also the order of the joined `aspects`, so changing it changes
  // how stored rows have to be read.
  const aspects = aspectTypes.map((type) => starsOf(given(type)))
  const [content, pictures] = [text(given(textType)), addressesOf(given(pictureType), mostPictures)]
  if (content.length > longestText) refuse(`评价最多${longestText}个字。`)
  const average = aspects.reduce((sum, stars) => sum + stars, 0) / aspects.length
  // Rounded to one decimal: 5, 4, 5 and 5 make 4.75, then 47.5, which rounds to 48 and gives 4.8.
  const stars = Math.round(average * 10) / 10
  addEvaluation({ task_id, merchant_id, user_id, stars, content, attachment: pictures.join(), aspects: aspects.join() })
  const door: Notice['door'] = ['查看评价', 'allEvaluations', { tasksId: task_id }]
  tellMerchant(take, '收到新的评价', (work) => `给${work}打了${stars}星`, { kind: 'evaluation' }, door)
}

// BETWEEN yields 1 or 0 for each row, so its average is the share of good evaluations from 0 to 1:
// one good out of three gives about 0.33. Without rows avg is null, which coalesce turns into 0.
endpoint('GET /merchant/tasks/findEvaluate', { for: 'user' }, (_, sent) =>
  db.one<EvaluationSummary>(
    `SELECT count(*) AS count, coalesce(avg(stars BETWEEN ${classes[1]}), 0) AS favorableRate
     FROM evaluations WHERE task_id = ?`,
    text(sent.taskId),
  )!,
)

interface NewReply {
  evaluation_id: string
  user_id: string
  respondent_id: string | null
  content: string
  create_time?: string
}

/**
 * Checks nothing itself; the request above does so before it calls this. A given `create_time`
 * wins over the present here too.
 */
export const addReply = (given: NewReply) =>
  db.insert('evaluation_replies', { id: newId(), create_time: now(), ...given })
