/*
 * Follows the video owed for a sample from the sample's arrival to payment or failure. beginWork
 * adds a row with its price, the agent hands the video in, and staff return, fail or settle it.
 * Moves between states go through the one table in lives, whose functions return the columns that
 * change with the state; some also notify the user or pay. Agents enter that table through
 * lives.ask, staff and the timed rules through lives.pass. Amounts are kept in cents and turned
 * into yuan for answers and messages.
 */
import { messageKinds } from '../../../contract/messages'
import {
  sampleWorkStates as states,
  videoDays,
  type SampleWork,
  type SampleWorkState,
} from '../../../contract/distribution/samples'
import { videoPlatform } from '../../../contract/distribution/platforms'
import { centsOf, yuan } from '../../core/cents'
import { after, before, now } from '../../core/clock'
import { db } from '../../core/database'
import { answer, endpoint, refuse } from '../../core/endpoint'
import { life } from '../../core/life'
import { earn, repaidInWords } from '../../core/movements'
import { operator } from '../../core/operator'
import { whenDue } from '../../core/passing'
import { owned } from '../../core/owned'
import { needed, text } from '../../core/read'
import { schema } from '../../core/schema'
import { setting } from '../../core/setting'
import { addressesOf } from '../files/addresses'
import { notifyUser, sentence } from '../messages/notifications'
import { whenClosing } from '../people/closing'
import { giveSamples } from './agents'
import type { OrderRow } from './sampleOrders'
import { unlessPlayed } from '../system/unplayed'

/** The video that an influencer owes for a sample, which the agent hands in. */
schema('sampleWorks', [
  `CREATE TABLE sample_works (
    id TEXT PRIMARY KEY,
    order_id TEXT NOT NULL UNIQUE REFERENCES sample_orders (id) ON DELETE CASCADE,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    status INTEGER NOT NULL,
    platform INTEGER NOT NULL,
    platform_account TEXT NOT NULL,
    product_name TEXT NOT NULL,
    product_video TEXT NOT NULL DEFAULT '',
    chat_screenshot TEXT NOT NULL,
    -- What it pays, and what it has paid.
    cents INTEGER NOT NULL,
    settled_cents INTEGER NOT NULL DEFAULT 0,
    reason_for_failure TEXT NOT NULL DEFAULT '',
    create_time TEXT NOT NULL
  ) STRICT;
  CREATE INDEX sample_works_of_user ON sample_works (user_id)`,
  `ALTER TABLE sample_works ADD COLUMN handed_in_time TEXT;
  UPDATE sample_works SET handed_in_time = create_time WHERE status = 10;
  CREATE INDEX sample_works_by_status ON sample_works (status, handed_in_time)`,
  `CREATE INDEX sample_works_owed ON sample_works (create_time) WHERE status = 0`,
])

// The equality on status comes first and the range on create_time second, which is how the rule
// for missed videos below asks.
schema('2026-12-24 16:07 sampleWorks', [
  // No query used the former index, and the search for late videos read all that were owed.
  `DROP INDEX sample_works_owed;
  CREATE INDEX sample_works_owed ON sample_works (status, create_time)`,
])

/**
 * The omitted fields aren't columns: queryWorkById fills them in when a work is read.
 */
interface Row extends Omit<
  SampleWork,
  'platform_name' | 'feedback_requirements' | 'work_salary' | 'actual_settlement_amount' | 'sample_delivery_time'
> {
  order_id: string
  user_id: string
  cents: number
  settled_cents: number
  /**
   * Null until the first handing in. Each further one overwrites it, so a video sent again after a
   * return starts its three days anew.
   */
  handed_in_time: string | null
}
const works = owned<Row>('sample_works', 'user_id')
const mine = (caller: Parameters<typeof works.of>[0], id: unknown) => works.of(caller).get(id, '没有找到这份反馈工作。')

/**
 * Read once when the module loads. beginWork copies it into the row, so another setting changes
 * what new works pay, not those already begun.
 */
const pay = centsOf(setting('SAMPLE_VIDEO_PAY', '20'))
const requirements = [
  '1. 视频时长不少于15秒，画面清晰，无水印。',
  '2. 展示商品的包装、细节和使用过程。',
  '3. 由达人本人拍摄，不得抄袭或拼接他人素材。',
  '4. 不要全程露脸，讲解中突出商品卖点。',
].join('\n')

/** The sample has arrived: the days for the video begin. */
export const beginWork = ({ id, user_id, platform, platform_account, product_name, authorized_image }: OrderRow) =>
  works.of({ id: user_id, staffId: '' }).add({
    order_id: id,
    status: states.open,
    platform,
    platform_account,
    product_name,
    chat_screenshot: authorized_image,
    cents: pay,
    create_time: now(),
  })

/**
 * An open work is refused once create_time plus videoDays is reached, the same limit at which it
 * falls due to be missed, so a late video can't slip in before the timed rule has run. Clearing
 * reason_for_failure removes what an earlier return left there.
 */
function handIn({ status, create_time }: Row, sent: Record<string, unknown>) {
  // What was returned may be sent again however late.
  if (status === states.open && after(`${videoDays}d`, create_time) <= now()) refuse('已超过反馈时间，无法提交。')
  // More than one file is refused inside addressesOf; an empty list leaves product_video
  // undefined, which the next line refuses.
  const [product_video] = addressesOf(sent.product_video, 1)
  return { handed_in_time: now(), product_video: product_video ?? refuse('请上传带货视频!'), reason_for_failure: '' }
}

const judged = (_work: Row, sent: Record<string, unknown>) => ({
  reason_for_failure: needed(sent.reason, 'Give a "reason".'),
})

const tell = ({ user_id, product_name }: Row, title: string, content: string) =>
  notifyUser(user_id, { kind: messageKinds.user, title, content: `“${product_name}”的带货视频${content}` })

function fail(work: Row, sent: Record<string, unknown>) {
  // The reason is read before the message goes out, so a request without one notifies nobody.
  const reasons = judged(work, sent)
  tell(work, '带货视频未通过审核', `未通过审核：${sentence(reasons.reason_for_failure)}`)
  return reasons
}

/** Nobody has handed anything in, so what the video would have brought is lost. */
function miss(work: Row) {
  // An order at 0 cents used up a free sample. settle gives such a sample back and a missed video
  // doesn't, which the message then adds.
  const isFree = !!db.one('SELECT 1 FROM sample_orders WHERE id = ? AND cents = 0', work.order_id)
  tell(
    work,
    '带货视频没有按时上传',
    `没有在${videoDays}天内上传，不能再获得${yuan(work.cents)}元收入${isFree ? '，这次免费寄样次数也不再返还' : ''}。`,
  )
  return { reason_for_failure: `超过${videoDays}天没有上传带货视频` }
}

/**
 * cents is what is really paid and may differ from work.cents. At 0 nothing is earned and the
 * message names no payment, but the work is still accepted and a free sample still given back.
 */
function settle(work: Row, cents: number) {
  // This pay hides the module's price of the same name. The key holds the work's id and not the
  // amount, so it is the same for both ways of settling.
  const pay = { key: `sample video ${work.id}`, cents, user: work.user_id, remark: work.product_name }
  const arrived = cents ? earn({ ...pay, by: 'sampleVideo' }) : []
  const paid = cents ? `，${yuan(cents)}元已转入您的余额${repaidInWords(...arrived)}` : ''
  tell(work, '带货视频已通过审核', `已通过审核${paid}。`)
  // A sample that was paid for has used none up.
  if (db.one('SELECT 1 FROM sample_orders WHERE id = ? AND cents = 0', work.order_id)) giveSamples(work.user_id)
  return { settled_cents: cents }
}

/**
 * No row leads out of failed, settled or settledToo, so a work is paid at most once through this
 * table. A returned work can be handed in again but not missed, hence it has no deadline. Staff
 * decisions stand under 'time' like the timed ones, because both arrive through lives.pass without
 * a caller.
 */
const lives = life<
  Row,
  'agent',
  SampleWorkState,
  'hand in' | 'return' | 'fail' | 'miss' | 'settle' | 'settle otherwise'
>({ table: 'sample_works', column: 'status', who: { agent: works.isOf } }, [
  { from: [states.open, states.returned], request: 'hand in', who: 'agent', to: states.handedIn, does: handIn },
  { from: states.open, request: 'miss', who: 'time', to: states.failed, does: miss },
  { from: states.handedIn, request: 'return', who: 'time', to: states.returned, does: judged },
  { from: states.handedIn, request: 'fail', who: 'time', to: states.failed, does: fail },
  {
    from: states.handedIn,
    request: 'settle',
    who: 'time',
    to: states.settled,
    does: (work) => settle(work, work.cents),
  },
  {
    from: states.handedIn,
    request: 'settle otherwise',
    who: 'time',
    to: states.settledToo,
    does: (work, sent) => settle(work, centsOf(sent.amount)),
  },
])
export const judgeWork = lives.pass

// due is a function so that the cutoff is worked out when it is called and moves on with the
// clock.
whenDue(
  'sample_works',
  { own: 'user_id = ?', due: () => [`status = ${states.open} AND create_time <= ?`, before(`${videoDays}d`)] },
  ({ id }) => lives.pass(id, 'miss'),
)

const handedIn = { table: 'sample_works', where: `status = ${states.handedIn}`, since: 'handed_in_time' }
// No amount is passed here, so a work settled this way pays the price it was offered.
unlessPlayed('3d', handedIn, (id) => lives.pass(id, 'settle'))
export const handInWork = lives.ask

/** Nobody is paid after they have left. */
whenClosing((caller) => {
  // One video awaiting judgement is enough to stop the closing; open and returned works don't stop
  // it.
  const [work] = works.of(caller).all(`SELECT * FROM mine WHERE status = ${states.handedIn} LIMIT 1`)
  if (work) refuse(`您提交的“${work.product_name}”带货视频还在审核，请等审核和收入到账后再注销。`)
})

const commands = {
  return: 'Staff want the video changed: {"reason": "…"}.',
  fail: 'Staff refuse it for good: {"reason": "…"}.',
  settle: 'Staff accept it, and it is paid: {}, or {"amount": "15.00"} where that differs from what was offered.',
} as const
for (const [request, line] of Object.entries(commands) as [keyof typeof commands, string][]) {
  operator(`POST influencers/videos/WORK/${request}`, line, (sent) => {
    // With {"amount": "15.00"} a settle becomes 'settle otherwise', which pays that sum and ends
    // in settledToo; with {} it pays work.cents and ends in settled.
    lives.pass(text(sent.WORK), request === 'settle' && text(sent.amount) ? 'settle otherwise' : request, sent)
  })
}

endpoint('GET /workSample/queryWorkById', { for: 'user' }, (caller, sent): SampleWork => {
  // The fields named here are taken out so that the rest can go to the client as it is; both
  // amounts come back below as yuan.
  const {
    order_id: _order,
    user_id: _owner,
    handed_in_time: _handedIn,
    cents,
    settled_cents,
    ...work
  } = mine(caller, sent.id)
  return {
    ...work,
    platform_name: videoPlatform(work.platform)!.short,
    feedback_requirements: requirements,
    work_salary: yuan(cents),
    actual_settlement_amount: yuan(settled_cents),
    sample_delivery_time: work.create_time,
  }
})

endpoint(
  'POST /workSample/work/feedback',
  { for: 'user', long: { chat_screenshot: 20_000, product_video: 500 } },
  (caller, sent) => {
    // mine refuses an id that isn't among the caller's works before the state table is asked. Of
    // what was sent, handIn takes only product_video.
    lives.ask(caller, mine(caller, sent.id).id, 'hand in', sent)
    return answer(null, { message: '提交成功，请等待审核' })
  },
)
