/*
 * Builds up the working life of the merchant's tasks: who applied, what was handed in, settled,
 * sent back or disputed. Loading the code only puts events on the list of story.ts; they run
 * later, sorted from the longest ago to the most recent, so ages decide the order here and lines
 * may stand in any order. An application and what follows it go through "work", which schedules
 * one event for the application and one for each request. When a request's turn comes, "ask" finds
 * the take in the database and picks the side that asks.
 */
import { relationChanges } from '../../contract/people/relations'
import { disputeKinds } from '../../contract/disputes/complaints'
import { mediaPlatforms as platforms } from '../../contract/people/media'
import type { EvaluationItem } from '../../contract/tasks/takes'
import type { Caller } from '../core/caller'
import { after, now, type Duration } from '../core/clock'
import { db } from '../core/database'
import { newId } from '../core/ids'
import { topUp } from '../core/movements'
import { letTimeAct } from '../core/passing'
import { confirm } from '../records/people/confirmations'
import { letNightsPass } from '../records/people/levels'
import { bindMedia } from '../records/people/media'
import { bindOutsideAccount, wechat } from '../records/people/outsideAccounts'
import { finishCards } from '../records/messages/processingCards'
import { changeRegard } from '../records/people/relations'
import { userByPhone } from '../records/people/users'
import { complain } from '../records/disputes/complaints'
import { evaluateMerchant } from '../records/tasks/evaluations'
import { applyFor, takes } from '../records/tasks/takeLife'
import type { Take } from '../records/tasks/takes'
import { neighbours } from './home'
import { people } from './people'
import { happened } from './story'
import { callerOf, submitted, taskIds } from './tasks'
import * as works from './tasks/more'

/** Who works on the merchant's tasks, and how far they have come. The sample talent has work in every state. */

const { merchant, talent, partner } = people

/**
 * A function instead of a caller, because callerOf needs the user to exist already. Calling it
 * inside an event puts the lookup off until the stories that make the users have been told.
 */
type Person = () => Caller
const lin: Person = () => callerOf(talent)
const chen: Person = () => callerOf(partner)
const neighbour =
  (phone: string): Person =>
  () =>
    callerOf(userByPhone(phone)!)
/**
 * map gives an array without a known length. The cast promises three entries, so it has to grow
 * together with the list of phones.
 */
const [su, ma, he] = [neighbours.suqing, neighbours.mayuanhang, neighbours.hejing].map(neighbour) as [
  Person,
  Person,
  Person,
]

export const workers = { lin, chen, su, ma, he }

/**
 * Puts two digits behind a fixed beginning, so idOf(31) ends in 0031. The ids stay strings because
 * nineteen digits are more than a JavaScript number holds exactly.
 */
const idOf = (at: number) => `17800000000000200${at}`
export const more = {
  coffee: idOf(31),
  breakfast: idOf(32),
  candle: idOf(33),
  scarf: idOf(34),
  market: idOf(35),
  chair: idOf(36),
}

// The money arrives a day before the first of the six tasks is submitted. Their pay times their
// places comes to 160 + 80 + 200 + 120 + 140 + 180 = 880 yuan, which the 1000 yuan cover.
happened('25d', () => topUp({ key: 'seed takes', cents: 1000_00, merchant: merchant.id, title: '支付宝充值' }))
submitted('24d', more.coffee, works.coffee, { approved: '23d' })
submitted('22d', more.breakfast, works.breakfast, { approved: '21d' })
submitted('18d', more.candle, works.candle, { approved: '17d' })
submitted('17d', more.scarf, works.scarf, { approved: '16d' })
submitted('15d', more.market, works.market, { approved: '14d' })
submitted('11d', more.chair, works.chair, { approved: '10d' })

/**
 * Taken from the signature of takes.ask, so a request that is renamed there stops compiling here.
 */
type Request = Parameters<typeof takes.ask>[2]
type Sent = Record<string, unknown>
/** Each request is asked by the side that it belongs to; only "evaluate" belongs to both. */
type Event = [ago: Duration, request: Request | 'evaluate the merchant', sent?: () => Sent]

/**
 * Requests that the talent makes; "ask" lets the merchant make the others. It is typed as plain
 * strings so that includes accepts whichever request comes.
 */
const ofTalent: readonly string[] = ['hand in', 'hand in a part', 'send steps', 'withdraw']

/**
 * The newest take wins when somebody has applied to the same task more than once. There has to be
 * one by the time of the event: a request dated before its application finds nothing and fails.
 */
const takeOf = (taskId: string, { id }: Caller) =>
  db.one<Take>('SELECT * FROM takes WHERE task_id = ? AND user_id = ? ORDER BY id DESC LIMIT 1', taskId, id)!

/**
 * "hand in" goes out as the talent and "accept" as the merchant. A plain "evaluate" counts as the
 * merchant's, so the talent's evaluation has a name of its own: it asks "evaluate" as the talent
 * and passes the result on with the list of ratings.
 */
function ask(taskId: string, who: Person, request: Event[1], sent: Sent) {
  const { id } = takeOf(taskId, who())
  if (request !== 'evaluate the merchant')
    takes.ask(ofTalent.includes(request) ? who() : callerOf(merchant), id, request, sent)
  else evaluateMerchant(takes.ask(who(), id, 'evaluate'), sent.evaluateList)
}

/** Somebody applies for a task, and what becomes of it. */
export function work(taskId: string, who: Person, applied: Duration, ...events: Event[]) {
  // The person and the contents are worked out inside the events, under the clock of that moment.
  // Events of the same age keep the order in which they are listed.
  happened(applied, () => applyFor(who(), taskId, true))
  for (const [ago, request, sent] of events) happened(ago, () => ask(taskId, who, request, sent?.() ?? {}))
}

/**
 * join without an argument puts commas between the paths, so several pictures travel as one
 * string.
 */
export const photos = (...names: string[]) =>
  names.map((name) => `/files/upFiles/static/images/samples/${name}.png-original`).join()

/** Answers to the steps, in their order. */
const answers =
  (...values: string[]) =>
  () => ({
    feedback_content_and_attachment: JSON.stringify(values.map((feedbackVal) => ({ feedbackVal }))),
  })
/**
 * settledBefore is how many settlements came earlier: 0 for a first one, 1 for the second "settle
 * more" on the same work.
 */
export const pay =
  (income: number, settledBefore = 0) =>
  () => ({ income, settledBefore })
const because = (status_description: string) => () => ({ status_description })
/**
 * The new end counts from the day of the request. Seven days given 19 days ago end 12 days ago;
 * slice keeps the date and drops the time.
 */
export const changes = (reason: string, days: number) => () => ({
  reason,
  work_end_date: after(`${days}d`).slice(0, 10),
})

/**
 * Type 1 carries the words and the other types carry the stars. praise(5, words) becomes five
 * items: the words, then types 0, 2, 3 and 4 with 5 each.
 */
const rating = (types: number[], stars: number, words: string) => (): { evaluateList: EvaluationItem[] } => ({
  evaluateList: [{ type: 1, typeInfo: words }, ...types.map((type) => ({ type, typeInfo: stars }))],
})
export const praise = (stars: number, words: string) => rating([0, 2, 3, 4], stars, words)
const thanks = (stars: number, words: string) => rating([3, 4, 5, 6], stars, words)

// Long finished.
const clip = answers(photos('storefront', 'coffee'), 'www.example.com/video/10231')
// Both talents apply within the twelve days that works.video leaves after its submission 165 days
// ago, and both payments, 260 and 180, lie in its range of 150 to 260.
work(
  taskIds.video,
  lin,
  '160d',
  ['159d', 'accept'],
  ['152d', 'hand in', clip],
  ['150d', 'settle', pay(260)],
  ['148d', 'evaluate', praise(5, '镜头很稳，比约定还早一天交付。')],
)
work(
  taskIds.video,
  chen,
  '158d',
  ['157d', 'accept'],
  ['122d', 'hand in', clip],
  ['120d', 'settle', pay(180)],
  ['118d', 'evaluate', praise(4, '内容不错，下次可以再早一点交。')],
)

// The first finished work is all that the next level still asked for.
happened('190d', () => {
  // Stands below the first work but happens 30 days before that application, because the age
  // decides.
  const [phone, id] = ['seed phone', 'weixin-seed-talent']
  confirm(phone, 'weixin', id, talent.realname)
  bindOutsideAccount(talent, phone, wechat, id)
  bindMedia(lin(), { platform: platforms.wechat })
})
// Comes a day after the evaluation of the first work, so the nights are counted with that work
// already finished.
happened('147d', () => {
  letNightsPass(lin())
  finishCards(talent.id, 'level')
})

// What they think of it stands among the evaluations.
for (const [ago, who] of [
  ['9d', lin],
  ['6d', chen],
] as const) {
  // Asked directly, because "ask" would send a plain "evaluate" as the merchant.
  happened(ago, () => takes.ask(who(), takeOf(taskIds.video, who()).id, 'evaluate'))
}

// Paid once for each product.
work(
  taskIds.note,
  lin,
  '90d',
  ['89d', 'accept'],
  [
    '78d',
    'hand in a part',
    answers(photos('gift', 'camera', 'note'), '蒸汽眼罩连续用了五天：温度刚好，香味很淡，睡前用很放松。'),
  ],
  ['76d', 'settle more', pay(1280)],
  ['2d', 'settle more', pay(320, 1)],
)

// Paid for each weekend.
const evening = answers('周六、周日各一场，每场两小时。', photos('microphone', 'storefront'))
// One part is handed in and two weekends are settled. Each payment, 150 and 240, lies in the
// task's range of 150 to 395.
work(
  taskIds.live,
  lin,
  '34d',
  ['33d', 'accept'],
  ['25d', 'hand in a part', evening],
  ['24d', 'settle more', pay(150)],
  ['9d', 'settle more', pay(240, 1)],
)

// It was published on the talents' own accounts, so it counts as earned there.
happened('70d', () => {
  // The forms of these two tasks name no platform, so it is written straight into their rows. Both
  // were submitted before this moment, the later one 95 days ago.
  db.update('tasks', taskIds.video, { platform: platforms.douyin })
  db.update('tasks', taskIds.note, { platform: platforms.redbook })
})

// One is turned down and one accepted, so one of the two places stays free.
work(more.coffee, lin, '22d', ['21d', 'reject', because('这次需要有咖啡师经验的达人，期待下次合作。')])
work(more.coffee, ma, '22d', ['21d', 'accept'])

const morning = answers(photos('storefront', 'coffee'), '六点半的第一锅豆浆，配刚出锅的油条。')
// Its time ran out while nobody looked.
happened('11d', () => letTimeAct())
// Hours put several events into one day: applied at 480h, accepted at 475h, handed in at 462h,
// sent back at 456h. The seven days given then end 12 days ago, and letTimeAct, 11 days ago, comes
// after that end.
work(
  more.breakfast,
  lin,
  '20d',
  ['475h', 'accept'],
  ['462h', 'hand in', morning],
  ['19d', 'send back', changes('照片有些过曝，请重拍门头。', 7)],
)

const unpacked = answers(
  photos('gift', 'note', 'camera'),
  '拆开就闻到雪松味，燃烧两小时没有黑烟，杯子洗干净还能当笔筒。',
)
// Three of the four places are taken. The settlements lie an hour apart, which fixes their order:
// 32h, 31h, 30h.
work(more.candle, lin, '16d', ['15d', 'accept'], ['4d', 'hand in', unpacked], ['30h', 'settle', pay(50)])
work(more.candle, su, '16d', ['15d', 'accept'], ['5d', 'hand in', unpacked], ['31h', 'settle', pay(50)])
work(
  more.candle,
  ma,
  '15d',
  ['14d', 'accept'],
  ['6d', 'hand in', unpacked],
  ['32h', 'settle', pay(50)],
  ['20h', 'evaluate the merchant', thanks(4, '样品包装很用心，就是快递慢了两天。')],
)

const outfits = answers(photos('camera', 'gift', 'storefront'), '驼色大衣配砖红围巾，灰色卫衣配格纹，白毛衣配墨绿。')
work(
  more.scarf,
  lin,
  '14d',
  ['13d', 'accept'],
  ['5d', 'hand in', outfits],
  ['4d', 'settle', pay(60)],
  ['3d', 'evaluate', praise(5, '配色很讲究，三套都能直接用。')],
)

// They disagree about the pay, so the work waits for customer service.
work(
  more.market,
  lin,
  '12d',
  ['11d', 'accept'],
  ['6d', 'hand in', answers(photos('palette'))],
  ['5d', 'settle', pay(30)],
)
// Has to follow the settlement of the day before. The task offers a fixed 70 and 30 was paid,
// which is what the complaint says.
happened('4d', () =>
  complain(lin(), {
    task_id: more.market,
    delivery_type: disputeKinds.complaint,
    reason_for_complaint: '未按约定结算',
    explain: '海报按要求改了两版，约定70元，只结算了30元。',
    picture: photos('palette'),
  }),
)

const restored = answers(photos('camera', 'note'), 'www.example.com/video/20518')
// Sent back two days ago with six days to go, so this end still lies four days ahead and the
// talent can hand in again, unlike with the breakfast.
work(
  more.chair,
  lin,
  '9d',
  ['8d', 'accept'],
  ['3d', 'hand in', restored],
  ['2d', 'send back', changes('结尾请加上成品的全景，其他都很好。', 6)],
)

// Running work: something waits for the merchant in each of its lists.
const visited = answers(
  photos('storefront', 'coffee', 'tea'),
  '靠窗的位置很安静，桂花拿铁不腻，点心现烤，店员会主动介绍。',
)
// Five people for six places: two have handed in, one is at work and two wait for an answer.
work(taskIds.visit, lin, '60h', ['58h', 'accept'], ['5h', 'hand in', visited])
work(taskIds.visit, su, '59h', ['58h', 'accept'], ['8h', 'hand in', visited])
work(taskIds.visit, chen, '50h', ['48h', 'accept'])
work(taskIds.visit, ma, '7h')
work(taskIds.visit, he, '6h')

// No "accept" follows, since this task takes applications without a review.
work(taskIds.unboxing, lin, '40h')
work(taskIds.unboxing, he, '30h')

const script = answers('从店主每天早上的第一壶茶讲起，用一天的时间线串起三位老顾客。', photos('gift', 'palette'))
// Answers the first two feedback steps, a text and the pictures of the script. The second is one
// that the merchant looks at before the talent goes on.
work(taskIds.film, lin, '38h', ['36h', 'accept'], ['4h', 'send steps', script])

work(taskIds.announcement, lin, '9h')

// What may still come back to the talent has its files where the uploader of each step looks for them.
const uploads: [taskId: string, step: number, names: string[]][] = [
  [more.chair, 0, ['camera', 'note']],
  [taskIds.visit, 0, ['storefront', 'coffee', 'tea']],
  [taskIds.film, 1, ['gift', 'palette']],
]
// Three hours ago is later than the last of these hand-ins, the script at 4h, so each take is
// there to be found.
happened('3h', () => {
  for (const [taskId, step, names] of uploads) {
    // Steps count from zero: the script's pictures belong to the second feedback step, so their
    // key is the take's id followed by "new1".
    const attribution_id = `${takeOf(taskId, lin()).id}new${step}`
    for (const name of names) {
      const file = {
        id: newId(),
        user_id: talent.id,
        file_src: `upFiles/static/images/samples/${name}.png`,
        file_name: `${name}.png`,
      }
      db.insert('files', { ...file, table_name: 'file_rwfkb', attribution_id, size: 1, create_time: now() })
      db.insert('attached_files', { file_id: file.id, create_time: now() })
    }
  }
})

happened('100d', () => changeRegard('talent', talent.id, merchant.id, relationChanges.follow))
happened('99d', () => changeRegard('merchant', merchant.id, talent.id, relationChanges.follow))

// Both have read what they were told about all this, but for what is still news on the message tab.
happened('0s', () => {
  // An age of zero sorts behind everything older, so the notifications of those events exist by
  // now. One whose "workNews" card isn't completed stays unread.
  for (const { staffId } of [merchant, talent]) {
    db.run(
      `UPDATE notifications SET is_have_read = 1 WHERE receiver = ? AND (param LIKE '%Id%' OR title LIKE '等级%')
         AND NOT EXISTS (SELECT 1 FROM processing_cards WHERE id = card_id AND kind = 'workNews' AND complete_status = 0)`,
      staffId,
    )
  }
})
