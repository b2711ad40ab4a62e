/*
 * Plays through some 250 days of a partner's work with influencers: getting to know them, sharing
 * goods, selling, ordering samples and handing in videos. Most calls here only register events
 * with their age; the callbacks do the work later and pass ids on through `book` and `links`. The
 * order of the ages therefore matters, not the order in the file: whoever is shared with must be
 * known by then, and a sale can pick only what has been shared before it.
 */
import { expertSources } from '../../contract/distribution/experts'
import { searchStates } from '../../contract/distribution/profiles'
import { sampleWays } from '../../contract/distribution/samples'
import { after, msAt, msOf, now, today, type Duration } from '../core/clock'
import { db } from '../core/database'
import { newId } from '../core/ids'
import { grantDistribution } from '../records/distribution/agents'
import { addToBook, endCooperation, myExpert, type ExpertRow } from '../records/distribution/experts'
import { join } from '../records/distribution/expertSquare'
import { reviewLink, shareAnew, shareGoods } from '../records/distribution/links'
import { keepProfile, profileOf } from '../records/distribution/profiles'
import { refund, sell, settleSales } from '../records/distribution/sales'
import { requestSample } from '../records/distribution/sampleOrdering'
import { samplePrices } from '../records/distribution/samplePurchases'
import { moveOrder } from '../records/distribution/sampleOrders'
import { handInWork, judgeWork } from '../records/distribution/sampleWorks'
import { addCard } from '../records/messages/processingCards'
import { sampleIds } from './influencerSquare'
import { people } from './people'
import { happened, story } from './story'
import { callerOf } from './tasks'

/** A partner who works with influencers: whom they know, what those sell, and the samples they have got. */
const { partner } = people
/**
 * A function, so that the caller is made when an event happens and not when the module is loaded.
 */
const agent = () => callerOf(partner)

// Both maps outlive a reset, and old ids left in them would point to rows that are gone. They are
// declared further down, so this callback may run only once the whole module has been loaded.
story(() => {
  // Whoever empties the tables tells all of it again.
  for (const known of [book, links]) known.clear()
  grantDistribution(partner.id, 5, 14)
  for (const [name, config_value] of Object.entries({ 1: '9.9', 5: '45', 10: '85' }))
    db.insert('configuration', { id: newId(), type: samplePrices, name, config_key: 'price', config_value })
})

const home = (recipient_name: string, delivery_phone_number: string, place: string, detailed_address: string) => {
  // The place must consist of exactly three parts with single spaces between them, or the parts
  // land in the wrong columns.
  const [province, city, region] = place.split(' ')
  return { recipient_name, delivery_phone_number, province, city, region, detailed_address }
}
/** Where their samples go. */
const homes = {
  deer: home('陆雨桐', '13900001101', '河南省 郑州市 金水区', '花园路126号2单元801'),
  moon: home('林婉清', '13900001102', '福建省 厦门市 思明区', '湖滨南路88号1201室'),
  sister: home('王美玲', '13900001103', '辽宁省 沈阳市 和平区', '南京北街58号3单元402'),
  socks: home('周小布', '13900001104', '浙江省 杭州市 西湖区', '文三路259号5幢302室'),
  gone: home('赵大鹏', '13900001105', '山东省 青岛市 市南区', '香港中路12号2单元1503'),
}
type Friend = keyof typeof homes
/**
 * From the short names used here to the ids of the partner's experts. An entry exists only after
 * the event that makes the acquaintance.
 */
const book = new Map<Friend, string>()
/**
 * Clearing the release date keeps the expert with the partner for good. `more` is spread last, so
 * it could set another date.
 */
const complete = (expert: ExpertRow, more: Partial<ExpertRow>) =>
  void db.update('experts', expert.id, { release_date: null, ...more })

/**
 * The platform and account must be those of a profile that the square has kept, for `join` builds
 * on that profile.
 */
function know(ago: Duration, name: Friend, platform: number, account: string, uid: string) {
  happened(ago, () => {
    const expert = join(agent(), profileOf(platform, account))
    book.set(name, expert.id)
    complete(expert, { uid, ...homes[name] })
  })
}
know('250d', 'deer', 1, 'xiaolu_food', '60718293041')
know('200d', 'moon', 2, 'yueliang_wan', 'yueliang_wan')
know('150d', 'sister', 4, 'dongbei_dajie', 'dongbei_dajie')
know('140d', 'gone', 1, 'dapeng_run', '50912873645')
happened('60d', () => {
  const by_hand = {
    platform: 3,
    source: expertSources.byHand,
    talent_nickname: '小布的衣柜',
    daren_account: 'xiaobu_closet',
    uid: '5f3a9c21',
  }
  // This friend is not in the square, so the details are given by hand instead of being taken from
  // a profile.
  const friend = addToBook(agent(), { ...by_hand, starting_date_cooperation: today(), celebrity_wechat: 'xiaobu520' })
  book.set('socks', friend.id)
  complete(friend, homes.socks)
})
// Whoever has no UID yet will be free again in a few days.
happened('4d', () => void join(agent(), profileOf(1, 'qingqing_tea')))

/**
 * In cents, and the same as the prices of these samples in the square's shelf. Change them
 * together.
 */
const prices = { tea: 8800, towel: 2990, coffees: 10900, coffee: 5900 } as const
type Shared = keyof typeof prices
/**
 * The link by which each of the goods is sold now. The sales below choose by the order in which
 * the goods were first put in.
 */
const links = new Map<Shared, string>()
function share(ago: Duration, goods: Shared, expert: Friend, [mine, theirs]: [number, number]) {
  happened(ago, () => {
    const { id } = shareGoods(agent(), {
      expert_id: book.get(expert),
      product_id: sampleIds[goods],
      investment_commission_percentage: mine,
      expert_commission: theirs,
    })!
    reviewLink(id, 'approve')
    links.set(goods, id)
  })
}
share('248d', 'tea', 'deer', [6, 18])
share('190d', 'towel', 'moon', [9, 20])
share('140d', 'coffees', 'sister', [7, 18])
share('100d', 'coffee', 'deer', [6, 18])
const again = (goods: Shared, mine: number, theirs: number) =>
  shareAnew(agent(), { id: links.get(goods), investment_commission_percentage: mine, expert_commission: theirs })
/** Nothing was sold by it before the cooperation ended. */
happened('138d', () => {
  // The id is not put into `links`, and that is what keeps the sales below from using this link.
  const shares = { investment_commission_percentage: 5, expert_commission: 15 }
  reviewLink(shareGoods(agent(), { expert_id: book.get('gone'), product_id: sampleIds.soap, ...shares })!.id, 'approve')
})
happened('60d', () => endCooperation(agent(), myExpert(agent(), book.get('gone'))))
happened('90d', () => {
  const { id } = again('tea', 8, 20)
  reviewLink(id, 'approve')
  // Setting a key that exists keeps its place in the map, so tea stays the first of the goods and
  // only its link changes.
  links.set('tea', id)
})
// The new link is neither approved nor remembered, so the sales of the last two days still go by
// the old one.
happened('1d', () => void again('coffee', 5, 19))
// The shares add up to 35%, above the 30% that the reason for the rejection names.
happened('2d', () => {
  const shares = { investment_commission_percentage: 10, expert_commission: 25 }
  const { id } = shareGoods(agent(), { expert_id: book.get('socks'), product_id: sampleIds.socks, ...shares })!
  reviewLink(id, 'reject', { reason: '商家本月只接受总佣金30%以内的合作' })
})

/** Each third day somebody buys, and on the 1st and the 16th the commission is paid. */
for (let day = 246; day >= 0; day--) {
  // Today's turn is placed one second ago, so that it too lies in the past.
  happened(day ? `${day}d` : '1s', () => {
    // This comes before the return below, or a payday without a sale would be skipped.
    if (['01', '16'].includes(today().slice(8))) settleSales()
    // Older days count only when divisible by 3, but from day 6 on there is a sale every day.
    if (day % 3 && day > 6) return
    const offered = [...links.keys()]
    // On day 99 four goods are shared and 99 % 4 is 3, so coffee is sold. The quantity is 1 + 3,
    // which makes 4 × 5900 = 23600 cents.
    const name = offered[day % offered.length]!
    const quantity = 1 + (day % 4)
    // Made from the seconds at noon of that day. It is unique only as long as there is one sale a
    // day.
    const order = `DD${msAt(`${today()} 12:00:00`) / 1000}`
    sell({ link: links.get(name)!, order, quantity, cents: prices[name] * quantity })
    // Days 243, 228 and so on down to 3 are all divisible by 3, so there is an order to refund. It
    // gives back the price of one piece, which on day 48 is the whole order.
    if (day % 15 === 3) refund(order, prices[name], 1)
  })
}

const chat = '/static/images/distribution/chat_example_1.png'
const clip = '/files/upFiles/static/images/samples/clips/clip1.mp4'

/** How many hours after the request each step of a sample is taken. */
const hours = { approve: 3, refuse: 3, ship: 20, track: 44, receive: 52, handIn: 100, judge: 124 } as const
type Steps = Exclude<keyof typeof hours, 'handIn' | 'judge'>[]
const told = { reason: '该达人近30天没有发布带货视频', event: '快件正在派送，请保持电话畅通' }

/** A sample as far as it has come. With a `judge` its video has been handed in. */
function send(
  ago: Duration,
  expert: Friend,
  goods: keyof typeof sampleIds,
  isVideo: boolean,
  steps: Steps,
  judge?: (work: string) => unknown,
) {
  // Turns a step's delay into an age: a sample requested 40 days, or 960 hours, ago is received
  // after 52 hours, thus 908 hours ago. `ago` must be longer than the delay of the last step, or
  // that step would lie in the future.
  const later = (step: keyof typeof hours, happens: () => unknown) =>
    happened(`${msOf(ago) / msOf('1h') - hours[step]}h`, happens)
  // Empty until the request below has happened. Each call of `send` has its own, which the later
  // steps read when their time comes.
  let order = ''
  const work = () => db.one<{ id: string }>('SELECT id FROM sample_works WHERE order_id = ?', order)!.id

  happened(ago, () => {
    const way = isVideo ? sampleWays.video : sampleWays.orders
    order = requestSample(agent(), {
      talent_id: book.get(expert),
      product_id: sampleIds[goods],
      work_sample_type: way,
      authorized_image: chat,
    })
  })
  for (const step of steps) later(step, () => moveOrder(order, step, told))
  // Without a judge the sample stops at its last step, and no video is handed in.
  if (!judge) return
  later('handIn', () => handInWork(agent(), work(), 'hand in', { product_video: clip }))
  later('judge', () => judge(work()))
}
const received: Steps = ['approve', 'ship', 'track', 'receive']
/**
 * Does nothing, yet being given at all it lets `send` hand in the video, which then stays
 * unjudged.
 */
const notYet = () => {}

send('40d', 'deer', 'tea', true, received, (id) => judgeWork(id, 'settle'))
send('33d', 'sister', 'coffees', true, received, (id) => judgeWork(id, 'settle otherwise', { amount: '15' }))
send('28d', 'moon', 'towel', true, received, (id) => judgeWork(id, 'fail', { reason: '视频剪辑自其他达人的素材' }))
send('9d', 'deer', 'soap', false, received)
send('6.5d', 'deer', 'coffee', true, received, (id) =>
  judgeWork(id, 'return', { reason: '结尾没有展示商品包装，请补拍' }),
)
send('5.5d', 'socks', 'socks', true, received, notYet)
send('3d', 'sister', 'coffees', true, received)
send('2d', 'deer', 'tea', false, ['approve', 'ship', 'track'])
send('26h', 'moon', 'towel', true, ['approve'])
send('20h', 'socks', 'socks', false, ['refuse'])
send('5h', 'deer', 'tea', true, [])
happened('4d', () => {
  const cancelled = requestSample(agent(), {
    talent_id: book.get('moon'),
    product_id: sampleIds.towel,
    work_sample_type: sampleWays.orders,
  })
  // Sets the status directly instead of going through `moveOrder`.
  db.update('sample_orders', cancelled, { order_status: 5 })
})

/** Pages to which only the platform's messages lead. */
happened('3d', () => {
  const card = (title: string, task_content: string, button_name: string, button_path: string) =>
    addCard(partner.id, {
      title,
      task_content,
      button_name,
      button_path,
      task_start_time: now(),
      task_end_time: null,
      profile_picture: '/static/images/distribution/commission.png',
    })
  const page = '/pages_mine'
  card(
    '核对一位达人的信息',
    '“小鹿的早餐”本月出单最多，请确认联系方式和收货地址还是最新的。',
    '去核对',
    `${page}/attractInvestment/expertDetail?id=${book.get('deer')}`,
  )
  card(
    '达人的联系方式都在这里',
    '节前记得和合作的达人打声招呼，手机号和微信号可以一键复制。',
    '查看达人',
    `${page}/sendSample/myTalent`,
  )
  // Ids are read from `book` inside the event. Read on loading, they would be missing, and the
  // path would contain the word "undefined".
  const order = `id=${sampleIds.tea}&platform=1&talent_id=${book.get('deer')}`
  card(
    '达人想先自费试一试样品',
    '“小鹿的早餐”想要一份绿茶样品，不占用寄样次数，通过专属链接出单后全额返还。',
    '去下单',
    `${page}/distribution/myOrder?${order}`,
  )
})

/** What became of searches for people whom the square lacks. */
const searched = (ago: Duration, platform_number: string, state: number, ended: boolean, name?: string) =>
  happened(ago, () => {
    const found = {
      platform: 1,
      daren_account: platform_number,
      talent_nickname: name ?? '',
      fans: 36_000,
      sales: 42_000,
      reputation: 84,
      grade: 2,
    }
    // Only a search with a name has found somebody. The others keep no profile and store null.
    const profile_id = name
      ? keepProfile({ ...found, source: expertSources.search, main_categories: '家居生活' })
      : null
    const row = {
      id: newId(),
      user_id: partner.id,
      state,
      platform: 1,
      platform_number,
      profile_id,
      create_time: now(),
    }
    // The end is four minutes after the search began, and an empty text while it goes on. The last
    // search is two minutes old, so it can still be running.
    db.insert('expert_searches', { ...row, search_completion_time: ended ? after('4m') : '' })
  })
searched('6d', 'no_such_person', searchStates.missing, true)
searched('2d', 'lanlan_home', searchStates.found, true, '兰兰收纳')
searched('2m', 'afei_camping', searchStates.searching, false)
