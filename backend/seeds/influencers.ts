import { expertSources, searchStates } from '../../contract/distribution/experts'
import { sampleWays } from '../../contract/distribution/samples'
import { after, before, msAt, msOf, now, today, type Duration } from '../core/clock'
import { db } from '../core/database'
import { newId } from '../core/ids'
import { grantDistribution } from '../records/distribution/agents'
import { addToBook, endCooperation, myExpert, type ExpertRow } from '../records/distribution/experts'
import { join } from '../records/distribution/expertSquare'
import { reviewLink, shareAnew, shareGoods } from '../records/distribution/links'
import { keepProfile, type Figures } from '../records/distribution/profiles'
import { refund, sell, settleSales } from '../records/distribution/sales'
import { requestSample } from '../records/distribution/sampleOrdering'
import { moveOrder } from '../records/distribution/sampleOrders'
import { handInWork, judgeWork } from '../records/distribution/sampleWorks'
import { addCard } from '../records/messages/processingCards'
import { people } from './people'
import { goodsPicture } from './samples'
import { happened, story } from './story'
import { callerOf } from './tasks'

/** A partner who works with influencers: whom they know, what those sell, and the samples they have got. */
const { partner } = people
const agent = () => callerOf(partner)

const idOf = (kind: number, at: number) => `178000000000${kind}${`${at}`.padStart(5, '0')}`
/** Orders ask for them in the forms that the file host knows. */
const picture = (name: string) => `/files/upFiles${goodsPicture(name)}`

type Goods = [platform: number, name: string, picture: string, cents: number, expertShare: number, agentShare: number, type: number, isForVideos: number, makes: number]
const shelf: Goods[] = [
  [1, '高山云雾绿茶 250g', 'tea', 8800, 2000, 800, 1, 1, 1],
  [1, '云南小粒咖啡 挂耳20包', 'coffee', 5900, 1800, 600, 1, 1, 2],
  [1, '氨基酸泡沫洗手液 500ml', 'soap', 1990, 1500, 500, 3, 0, 0],
  [1, '赣南脐橙 5斤装', 'orange', 3990, 1200, 400, 1, 0, 1],
  [2, '新疆长绒棉毛巾 3条装', 'towel', 2990, 2200, 900, 3, 1, 2],
  [2, '东北五常大米 10斤装', 'rice', 6980, 1000, 400, 1, 0, 1],
  [3, '纯棉中筒袜 5双装', 'socks', 2490, 2500, 1000, 4, 1, 2],
  [4, '云南小粒咖啡 挂耳40包', 'coffee', 10900, 1800, 700, 1, 1, 0],
]
export const sampleIds = { tea: idOf(71, 1), coffee: idOf(71, 2), soap: idOf(71, 3), towel: idOf(71, 5), socks: idOf(71, 7), coffees: idOf(71, 8) }

story(() => {
  for (const [at, [platform, product_name, file, cents, expert_share, agent_share, product_type, is_work_sample, money_making]] of shelf.entries()) {
    db.insert('sample_goods', {
      ...{ id: idOf(71, at + 1), platform, product_name, product_main_image: picture(file), cents, expert_share, agent_share },
      ...{ product_type, is_work_sample, money_making, shop_name: at === 5 ? '' : '山野集优选店', sold_before: 1260 - at * 140, share_quantity: 86 - at * 7 },
      product_carousel_image: [file, 'tea', 'orange'].map(picture).join(),
      product_details_picture: [file, 'rice'].map(picture).join(),
      product_card_picture: at % 3 === 2 ? '' : ['card_1', 'card_2'].map((name) => `/static/images/distribution/${name}.png`).join(),
      product_endorsement: at % 2 ? '' : '/static/images/distribution/card_2.png',
      platform_link: `https://haohuo.example.com/item/${at + 1}`,
    })
  }
})

const shared: Figures = {
  ...{ credit_score: '98', performance_score: '4.9', evaluation_score: '4.8', data_update_date: '昨天 08:00' },
  ...{ total_sales_shop_windows: '￥6.2w', average_unit_price_per_customer: '￥58', number_promoted_products: '36', number_cooperative_stores: '18' },
  ...{ bu_basic_information_database_of_experts: '1.1w', average_number_online_users: '320', live_gpm: '￥860', live_streaming_online_peak: '1280' },
  ...{ number_sales_videos: '24', single_video_sales: '￥1360', sales_revenue_from_sales_videos: '￥3.3w', video_gpm: '￥420', video_views_sales_promotion: '86.5w' },
  ...{ transaction_amount: '￥3.1w', total_number_live_broadcast_content_released: '22', total_number_live_streaming_views: '46w' },
  ...{ total_number_video_content_published: '31', total_number_video_views: '128w', total_number_graphic_and_textual_content_published: '9' },
  ...{ total_number_views_on_graphics_and_text: '5.4w', number_products_promoted_through_live_streaming: '28', number_video_promoted_products: '14' },
  ...{ total_sales_videos: '￥3.3w', number_graphic_and_textual_promotional_products: '4', total_sales_graphics_and_text: '￥2600' },
  ...{ number_of_viewersq: '8600', interaction_rate: '6.2%', number_of_viewers: '2.1w', video_completion_rate: '31.5%', video_interaction_rate: '4.8%' },
  ...{ customer_unit_price_ratio_1: '0-50', customer_unit_price_ratio_2: '50-100', customer_to_unit_price_ratio_3: '100-200' },
  ...{ unit_price_per_customer_1: '46%', unit_price_per_customer_2: '32%', unit_price_per_customer_3: '14%' },
  ...{ fan_portrait_gender: '女', gender_ratio: '72%', fan_portrait_age: '24-30岁', age_proportion: '41%' },
  ...{ fan_portrait_region: '广东', regional_proportion: '13%', fan_portrait_group: '精致妈妈', group_proportion: '28%' },
}
/** The last three streams and videos, the latest first. Each platform tells other things of them. */
function recentWorks(platform: number): Figures {
  const isKuaishou = platform === 4
  const told = (back: number) => {
    const [viewers, orders, sales] = [1280 - back * 90, 420 - back * 30, `￥${(1.9 - back / 10).toFixed(1)}w`]
    const [plays, gpm] = [`${(8.6 - back / 2).toFixed(1)}w`, `￥${460 - back * 20}`]
    return {
      live: isKuaishou ? [viewers, orders, sales, 30 - back * 2] : [orders, sales, viewers, '50-100元'],
      video: isKuaishou ? [plays, sales, '￥58', gpm] : [plays, `${(5.2 - back / 5).toFixed(1)}%`, sales, gpm],
    }
  }
  const works = (kind: 'live' | 'video', title: string, datesFirst: boolean) =>
    [1, 2, 3].map((back) => {
      const heads = [`${title}第${4 - back}期`, before(`${back * 2}d`).slice(5, 16)]
      const [field1 = '', field2 = ''] = datesFirst ? heads.reverse() : heads
      const [field3 = '', field4 = '', field5 = '', field6 = ''] = told(back)[kind].map(String)
      return { field1, field2, field3, field4, field5, field6 }
    })
  return { live_list_data: works('live', '直播专场', false), video_list_data: works('video', '好物分享', !isKuaishou) }
}

/** What they are called, and how large they are: fans and sales in ten thousands. */
type Known = [platform: number, account: string, name: string, categories: string, fans: number, sales: number, reputation: number, grade: number, intro: string]
const square: Known[] = [
  [1, 'xiaolu_food', '小鹿的早餐', '食品饮料', 126, 86, 92, 5, '每天一份十分钟早餐，只推荐自己吃过的。'],
  [1, 'azhe_home', '阿哲的小家', '家居生活,食品饮料', 58.6, 31, 86, 4, '租房也要好好住。'],
  [1, 'tangtang_mom', '糖糖妈妈', '母婴亲子', 320, 240, 95, 6, '两个孩子的妈妈，认真挑好物。'],
  [1, 'laozhou_test', '老周实测', '数码家电,家居生活', 8.2, 3.6, 71, 2, ''],
  [1, 'qingqing_tea', '清清喝茶', '食品饮料', 15.4, 9.8, 83, 3, '走遍茶山，讲茶也讲人。'],
  [1, 'dapeng_run', '大鹏跑步', '运动健身', 41, 12, 58, 3, '第七次全马备战中。'],
  [2, 'yueliang_wan', '月亮湾手记', '家居生活', 12.3, 6.4, 88, 3, '记录小镇生活。'],
  [2, 'chenshu_read', '陈叔读书', '图书教育', 67, 22, 90, 4, '每周讲一本书。'],
  [3, 'mumu_daily', '木木日常', '服饰穿搭', 9.6, 4.2, 79, 2, '小个子的四季衣橱。'],
  [3, 'ningning_bake', '柠柠烘焙', '食品饮料', 24, 7.7, 0, 3, ''],
  [4, 'dongbei_dajie', '东北大姐', '食品饮料,服饰穿搭', 210, 168, 81, 5, '实在人卖实在货。'],
  [4, 'xiaoma_farm', '小马农场', '食品饮料', 33, 14, 76, 3, '从地里直接到您家。'],
]
const profiles = new Map<string, string>()

story(() => {
  // Whoever empties the tables tells all of it again.
  for (const known of [profiles, book, links]) known.clear()
  grantDistribution(partner.id, 5, 14)
  for (const [at, [platform, daren_account, talent_nickname, main_categories, fans, sales, reputation, grade, brief_introduction]] of square.entries()) {
    const id = keepProfile({
      ...{ platform, daren_account, talent_nickname, main_categories, reputation, grade, source: expertSources.square },
      ...{ fans: Math.round(fans * 10_000), sales: Math.round(sales * 10_000), live_sales: Math.round(sales * 6_000), live_average: Math.round(sales * 300) },
      ...{ live_sessions: 12 + at * 7, avatar_url: `/static/images/distribution/expert_${(at % 6) + 1}.png` },
      ...{ expert_phone_number: `139000010${`${at}`.padStart(2, '0')}`, celebrity_wechat: at % 4 === 3 ? '' : `wx_${daren_account}` },
      figures: { ...shared, brief_introduction, ...recentWorks(platform) },
    })
    profiles.set(daren_account, id)
  }
})

const home = { province: '河南省', city: '郑州市', region: '金水区' }
const parcels = { recipient_name: '陆小鹿', delivery_phone_number: '13900001000', ...home, detailed_address: '花园路126号 2单元801' }
type Friend = 'deer' | 'moon' | 'sister' | 'socks' | 'gone'
const book = new Map<Friend, string>()
const complete = (expert: ExpertRow, more: Partial<ExpertRow>) => void db.update('experts', expert.id, { release_date: null, ...more })

function know(ago: Duration, name: Friend, account: string, uid: string) {
  happened(ago, () => {
    const expert = join(agent(), profiles.get(account))
    book.set(name, expert.id)
    complete(expert, { uid, ...parcels, recipient_name: expert.talent_nickname })
  })
}
know('250d', 'deer', 'xiaolu_food', '60718293041')
know('200d', 'moon', 'yueliang_wan', 'yueliang_wan')
know('150d', 'sister', 'dongbei_dajie', 'dongbei_dajie')
know('140d', 'gone', 'dapeng_run', '50912873645')
happened('60d', () => {
  const by_hand = { platform: 3, source: expertSources.byHand, talent_nickname: '小布的衣柜', daren_account: 'xiaobu_closet', uid: '5f3a9c21' }
  const friend = addToBook(agent(), { ...by_hand, starting_date_cooperation: today(), celebrity_wechat: 'xiaobu520' })
  book.set('socks', friend.id)
  complete(friend, parcels)
})
// Whoever has no UID yet will be free again in a few days.
happened('4d', () => void join(agent(), profiles.get('qingqing_tea')))

const prices = { tea: 8800, towel: 2990, coffees: 10900, coffee: 5900 } as const
type Shared = keyof typeof prices
const links = new Map<Shared, string>()
function share(ago: Duration, goods: Shared, expert: Friend, [mine, theirs]: [number, number]) {
  happened(ago, () => {
    const { id } = shareGoods(agent(), {
      ...{ expert_id: book.get(expert), product_id: sampleIds[goods] },
      ...{ investment_commission_percentage: mine, expert_commission: theirs },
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
  const shares = { investment_commission_percentage: 5, expert_commission: 15 }
  reviewLink(shareGoods(agent(), { expert_id: book.get('gone'), product_id: sampleIds.soap, ...shares })!.id, 'approve')
})
happened('60d', () => endCooperation(agent(), myExpert(agent(), book.get('gone'))))
happened('90d', () => {
  const { id } = again('tea', 8, 20)
  reviewLink(id, 'approve')
  links.set('tea', id)
})
happened('1d', () => void again('coffee', 5, 19))
happened('2d', () => {
  const shares = { investment_commission_percentage: 10, expert_commission: 25 }
  const { id } = shareGoods(agent(), { expert_id: book.get('socks'), product_id: sampleIds.socks, ...shares })!
  reviewLink(id, 'reject', { reason: '商家本月只接受总佣金30%以内的合作' })
})

/** Each third day somebody buys, and on the 1st and the 16th the commission is paid. */
for (let day = 246; day >= 0; day--) {
  happened(day ? `${day}d` : '1s', () => {
    if (['01', '16'].includes(today().slice(8))) settleSales()
    if (day % 3 && day > 6) return
    const offered = [...links.keys()]
    const name = offered[day % offered.length]!
    const quantity = 1 + (day % 4)
    const order = `DD${msAt(`${today()} 12:00:00`) / 1000}`
    sell({ link: links.get(name)!, order, quantity, cents: prices[name] * quantity })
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
function send(ago: Duration, expert: Friend, goods: keyof typeof sampleIds, isVideo: boolean, steps: Steps, judge?: (work: string) => unknown) {
  const later = (step: keyof typeof hours, happens: () => unknown) => happened(`${msOf(ago) / msOf('1h') - hours[step]}h`, happens)
  let order = ''
  const work = () => db.one<{ id: string }>('SELECT id FROM sample_works WHERE order_id = ?', order)!.id

  happened(ago, () => {
    const way = isVideo ? sampleWays.video : sampleWays.orders
    order = requestSample(agent(), { talent_id: book.get(expert), product_id: sampleIds[goods], work_sample_type: way, authorized_image: chat })
  })
  for (const step of steps) later(step, () => moveOrder(order, step, told))
  if (!judge) return
  later('handIn', () => handInWork(agent(), work(), 'hand in', { product_video: clip }))
  later('judge', () => judge(work()))
}
const received: Steps = ['approve', 'ship', 'track', 'receive']
const notYet = () => {}

send('40d', 'deer', 'tea', true, received, (id) => judgeWork(id, 'settle'))
send('33d', 'sister', 'coffees', true, received, (id) => judgeWork(id, 'settle otherwise', { amount: '15' }))
send('28d', 'moon', 'towel', true, received, (id) => judgeWork(id, 'fail', { reason: '视频剪辑自其他达人的素材' }))
send('9d', 'deer', 'soap', false, received)
send('6.5d', 'deer', 'coffee', true, received, (id) => judgeWork(id, 'return', { reason: '结尾没有展示商品包装，请补拍' }))
send('5.5d', 'socks', 'socks', true, received, notYet)
send('3d', 'sister', 'coffees', true, received)
send('2d', 'deer', 'tea', false, ['approve', 'ship', 'track'])
send('26h', 'moon', 'towel', true, ['approve'])
send('20h', 'socks', 'socks', false, ['refuse'])
send('5h', 'deer', 'tea', true, [])
happened('4d', () => {
  const cancelled = requestSample(agent(), { talent_id: book.get('moon'), product_id: sampleIds.towel, work_sample_type: sampleWays.orders })
  db.update('sample_orders', cancelled, { order_status: 5 })
})

/** Pages to which only the platform's messages lead. */
happened('3d', () => {
  const card = (title: string, task_content: string, button_name: string, button_path: string) =>
    addCard(partner.id, {
      ...{ title, task_content, button_name, button_path, task_start_time: now(), task_end_time: null },
      profile_picture: '/static/images/distribution/commission.png',
    })
  const [bill] = db.all<{ id: string }>(
    "SELECT id FROM bills WHERE owner_id = ? AND movement = 'earn by influencers' ORDER BY id DESC LIMIT 1",
    partner.id,
  )
  const page = '/pages_mine'
  card('达人分销佣金已到账', '上一个周期的佣金已经结算到您的余额，点开看看这笔钱是怎么算出来的。', '查看账单', `${page}/attractInvestment/billDetails?id=${bill!.id}`)
  card('核对一位达人的信息', '“小鹿的早餐”本月出单最多，请确认联系方式和收货地址还是最新的。', '去核对', `${page}/attractInvestment/expertDetail?id=${book.get('deer')}`)
  card('达人的联系方式都在这里', '节前记得和合作的达人打声招呼，手机号和微信号可以一键复制。', '查看达人', `${page}/sendSample/myTalent`)
  const order = `id=${sampleIds.tea}&platform=1&talent_id=${book.get('deer')}`
  card('达人想先自费试一试样品', '“小鹿的早餐”想要一份绿茶样品，不占用寄样次数，出单后全额返还。', '去下单', `${page}/distribution/myOrder?${order}`)
})

/** What became of searches for people whom the square lacks. */
const searched = (ago: Duration, platform_number: string, state: number, ended: boolean, name?: string) =>
  happened(ago, () => {
    const found = { platform: 1, daren_account: platform_number, talent_nickname: name ?? '', fans: 36_000, sales: 42_000, reputation: 84, grade: 2 }
    const profile_id = name ? keepProfile({ ...found, source: expertSources.search, main_categories: '家居生活' }) : null
    const row = { id: newId(), user_id: partner.id, state, platform: 1, platform_number, profile_id, create_time: now() }
    db.insert('expert_searches', { ...row, search_completion_time: ended ? after('4m') : '' })
  })
searched('6d', 'no_such_person', searchStates.missing, true)
searched('2d', 'lanlan_home', searchStates.found, true, '兰兰收纳')
searched('2m', 'afei_camping', searchStates.searching, false)
