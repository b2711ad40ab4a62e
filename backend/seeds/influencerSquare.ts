/*
 * Fills the shop of free samples and the square of influencers. One story turns each row of
 * `shelf` into a sample, the other turns each row of `square` into a profile, whose figures merge
 * a common set with works that depend on the platform. Ids follow from a row's place, so other
 * seeds can name a sample through `sampleIds` without asking the database.
 */
import { expertSources } from '../../contract/distribution/experts'
import { before } from '../core/clock'
import { db } from '../core/database'
import { keepProfile, type Figures } from '../records/distribution/profiles'
import { goodsPicture } from './samples'
import { story } from './story'

/**
 * Pads the place to five digits, so `idOf(3)` ends in 00003 and all ids have the same length.
 */
const idOf = (at: number) => `17800000000071${`${at}`.padStart(5, '0')}`
/** Orders ask for them in the forms that the file host knows. */
const picture = (name: string) => `/files/upFiles${goodsPicture(name)}`

type Goods = [
  platform: number,
  name: string,
  picture: string,
  cents: number,
  expertShare: number,
  agentShare: number,
  type: number,
  isForVideos: number,
  makes: number,
]
/** Of what influencers can get samples. */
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
/**
 * The numbers are places in `shelf`, counted from 1: the towel is the fifth row, the larger coffee
 * the eighth. A row put in between would silently shift these ids onto other goods, so add new
 * rows at the end.
 */
export const sampleIds = {
  tea: idOf(1),
  coffee: idOf(2),
  soap: idOf(3),
  towel: idOf(5),
  socks: idOf(7),
  coffees: idOf(8),
}

story(() => {
  for (const [
    at,
    [platform, product_name, file, cents, expert_share, agent_share, product_type, is_work_sample, money_making],
  ] of shelf.entries()) {
    // Values vary with the place, so some rows lack something: the sixth has no shop name, the
    // third and sixth no cards, every second one no endorsement. The counts fall from 1260 and 86
    // to 280 and 37 in the eighth row; a tenth would have sold 0 and an eleventh less than
    // nothing. Lists of pictures are joined by commas, so no path may contain one.
    db.insert('sample_goods', {
      id: idOf(at + 1),
      platform,
      product_name,
      product_main_image: picture(file),
      cents,
      expert_share,
      agent_share,
      product_type,
      is_work_sample,
      money_making,
      shop_name: at === 5 ? '' : '山野集优选店',
      sold_before: 1260 - at * 140,
      share_quantity: 86 - at * 7,
      product_carousel_image: [file, 'tea', 'orange'].map(picture).join(),
      product_details_picture: [file, 'rice'].map(picture).join(),
      product_card_picture:
        at % 3 === 2 ? '' : ['card_1', 'card_2'].map((name) => `/static/images/distribution/${name}.png`).join(),
      product_endorsement: at % 2 ? '' : '/static/images/distribution/card_2.png',
      platform_link: `https://haohuo.example.com/item/${at + 1}`,
    })
  }
})

/**
 * Everyone in the square gets these same figures. They are finished texts with their units, not
 * numbers to reckon with.
 */
const shared: Figures = {
  credit_score: '98',
  performance_score: '4.9',
  evaluation_score: '4.8',
  data_update_date: '昨天 08:00',
  total_sales_shop_windows: '￥6.2w',
  average_unit_price_per_customer: '￥58',
  number_promoted_products: '36',
  number_cooperative_stores: '18',
  bu_basic_information_database_of_experts: '1.1w',
  average_number_online_users: '320',
  live_gpm: '￥860',
  live_streaming_online_peak: '1280',
  number_sales_videos: '24',
  single_video_sales: '￥1360',
  sales_revenue_from_sales_videos: '￥3.3w',
  video_gpm: '￥420',
  video_views_sales_promotion: '86.5w',
  transaction_amount: '￥3.1w',
  total_number_live_broadcast_content_released: '22',
  total_number_live_streaming_views: '46w',
  total_number_video_content_published: '31',
  total_number_video_views: '128w',
  total_number_graphic_and_textual_content_published: '9',
  total_number_views_on_graphics_and_text: '5.4w',
  number_products_promoted_through_live_streaming: '28',
  number_video_promoted_products: '14',
  total_sales_videos: '￥3.3w',
  number_graphic_and_textual_promotional_products: '4',
  total_sales_graphics_and_text: '￥2600',
  number_of_viewersq: '8600',
  interaction_rate: '6.2%',
  number_of_viewers: '2.1w',
  video_completion_rate: '31.5%',
  video_interaction_rate: '4.8%',
  customer_unit_price_ratio_1: '0-50',
  customer_unit_price_ratio_2: '50-100',
  customer_to_unit_price_ratio_3: '100-200',
  unit_price_per_customer_1: '46%',
  unit_price_per_customer_2: '32%',
  unit_price_per_customer_3: '14%',
  fan_portrait_gender: '女',
  gender_ratio: '72%',
  fan_portrait_age: '24-30岁',
  age_proportion: '41%',
  fan_portrait_region: '广东',
  regional_proportion: '13%',
  fan_portrait_group: '精致妈妈',
  group_proportion: '28%',
}
/** The last three streams and videos, the latest first. Each platform tells other things of them. */
function recentWorks(platform: number): Figures {
  const isKuaishou = platform === 4
  const told = (back: number) => {
    // `back` runs from 1, the latest, to 3. For 1 this gives 1190 viewers, 390 orders and ￥1.8w;
    // for 3 it gives 1010, 330 and ￥1.6w.
    const [viewers, orders, sales] = [1280 - back * 90, 420 - back * 30, `￥${(1.9 - back / 10).toFixed(1)}w`]
    const [plays, gpm] = [`${(8.6 - back / 2).toFixed(1)}w`, `￥${460 - back * 20}`]
    // The order within each list is its meaning, since the four values become `field3` to
    // `field6`. Moving one puts it under another heading.
    return {
      live: isKuaishou ? [viewers, orders, sales, 30 - back * 2] : [orders, sales, viewers, '50-100元'],
      video: isKuaishou ? [plays, sales, '￥58', gpm] : [plays, `${(5.2 - back / 5).toFixed(1)}%`, sales, gpm],
    }
  }
  const works = (kind: 'live' | 'video', title: string, datesFirst: boolean) =>
    [1, 2, 3].map((back) => {
      // The latest work has the highest number: `back` 1 is the third issue, two days old, and
      // `back` 3 the first, six days old. The slice drops the year and the seconds.
      const heads = [`${title}第${4 - back}期`, before(`${back * 2}d`).slice(5, 16)]
      // `reverse` changes the array in place, which does no harm here because `heads` is made anew
      // for each work.
      const [field1 = '', field2 = ''] = datesFirst ? heads.reverse() : heads
      const [field3 = '', field4 = '', field5 = '', field6 = ''] = told(back)[kind].map(String)
      return { field1, field2, field3, field4, field5, field6 }
    })
  // Streams begin with the title on every platform. Videos begin with the date, except on platform
  // 4.
  return { live_list_data: works('live', '直播专场', false), video_list_data: works('video', '好物分享', !isKuaishou) }
}

/** Whom every agent can find. Fans and sales are counted in ten thousands. */
type Known = [
  platform: number,
  account: string,
  name: string,
  categories: string,
  fans: number,
  sales: number,
  reputation: number,
  grade: number,
  intro: string,
]
/**
 * The seeds of the partner's influencers look some of these people up by platform and account,
 * such as `xiaolu_food` on 1 and `dongbei_dajie` on 4. Change such a pair in both places.
 */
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

story(() => {
  for (const [
    at,
    [platform, daren_account, talent_nickname, main_categories, fans, sales, reputation, grade, brief_introduction],
  ] of square.entries()) {
    // Starts at 12, so the division below never meets a zero. Streams make up 60% of all sales:
    // the first row's 86 becomes 860,000 in all and 516,000 by streams, or 43,000 for each of 12
    // sessions.
    const live_sessions = 12 + at * 7
    // The six portraits repeat from the seventh row on, and every fourth person has no WeChat
    // name. Two digits for the place keep the phone numbers at eleven digits for up to 100 rows.
    keepProfile({
      platform,
      daren_account,
      talent_nickname,
      main_categories,
      reputation,
      grade,
      source: expertSources.square,
      fans: Math.round(fans * 10_000),
      sales: Math.round(sales * 10_000),
      live_sales: Math.round(sales * 6_000),
      live_average: Math.round((sales * 6_000) / live_sessions),
      live_sessions,
      avatar_url: `/static/images/distribution/expert_${(at % 6) + 1}.png`,
      expert_phone_number: `139000010${`${at}`.padStart(2, '0')}`,
      celebrity_wechat: at % 4 === 3 ? '' : `wx_${daren_account}`,
      figures: { ...shared, brief_introduction, ...recentWorks(platform) },
    })
  }
})
