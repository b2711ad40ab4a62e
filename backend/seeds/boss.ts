/*
 * Seeds the sales side: membership offers, brands, two teams, the partner's invited sellers with
 * their past sales, extra cards and promotion pictures. The `story` step at the end drives it all
 * and founds the teams before it invites anyone. `invite` turns each `Talent` entry into a user
 * and a `boss_talents` row, and `sell` adds a dated purchase by a new customer for each sale.
 * Customers are numbered by one counter that all sellers share.
 */
import { cardObjects } from '../../contract/messages'
import { bossOffers } from '../../contract/boss/membership'
import { talentStates as states } from '../../contract/boss/teams'
import { after, before, type Duration } from '../core/clock'
import { db } from '../core/database'
import { newId } from '../core/ids'
import { withTheData } from '../core/memory'
import { allowToSell } from '../records/boss/talents'
import { foundTeam } from '../records/boss/teams'
import { customerComes } from '../records/customers/arrivals'
import { addCard } from '../records/messages/processingCards'
import { someName } from '../records/people/someName'
import { createUser, userByPhone } from '../records/people/users'
import { neighbours } from './home'
import { people } from './people'
import { buy, goodsNamed } from './purchases'
import { happened, story } from './story'

/**
 * Price and days are kept as text because they go into the general `configuration` columns: the
 * price into `config_value`, the days into `remark`.
 */
const offers: [name: string, price: string, days: string][] = [
  ['月度会员', '99', '30'],
  ['季度会员', '269', '90'],
  ['年度会员', '899', '365'],
]

const brands: [name: string, since: Duration][] = [
  ['橙心果园', '260d'],
  ['谷雨粮仓', '180d'],
  ['山野集', '65d'],
  ['素净日用', '12d'],
  ['麦田烘焙', '210d'],
  ['远行户外', '190d'],
  ['简行皮具', '170d'],
  ['明声数码', '150d'],
  ['康悦营养', '120d'],
]

/**
 * One person the partner has invited, with ages counted back from now. Keep them in order: 蒋文博
 * joined 90 days ago, sold 34 days ago and left 20 days ago.
 */
interface Talent {
  name: string
  /**
   * The state the person ends up in, which need not be the state in which they made their sales.
   */
  state: number
  /**
   * Left out for those who never joined; they get no join time and go straight to `state`.
   */
  joined?: Duration
  left?: Duration
  /** What customers have bought: how long ago, what, and how many. */
  sold?: [ago: Duration, goods: string, quantity: number][]
}

/** Whom the sample partner has invited. */
const invited: Talent[] = [
  {
    name: '沈知夏',
    state: states.joined,
    joined: '96d',
    sold: [
      ['2d', '高山云雾绿茶 250g', 2],
      ['3d', '东北五常大米 10斤装', 2],
      ['15d', '黄油曲奇礼盒 480g', 2],
      ['31d', '赣南脐橙 5斤装', 6],
    ],
  },
  {
    name: '贺铭',
    state: states.joined,
    joined: '88d',
    sold: [
      ['1d', '云南小粒咖啡 挂耳20包', 2],
      ['16d', '头层牛皮通勤包', 1],
      ['33d', '护眼台灯 三档调光', 1],
    ],
  },
  {
    name: '叶子楠',
    state: states.joined,
    joined: '70d',
    sold: [
      ['4d', '轻便休闲运动鞋', 1],
      ['17d', '山茶花保湿面霜 50g', 1],
    ],
  },
  { name: '邵一鸣', state: states.joined, joined: '52d', sold: [['5d', '纯棉中筒袜 5双装', 2]] },
  { name: '冯小雨', state: states.free },
  { name: '蒋文博', state: states.removed, joined: '90d', left: '20d', sold: [['34d', '新疆长绒棉毛巾 3条装', 2]] },
  { name: '田小棠', state: states.free },
  { name: '秦朗', state: states.free },
]

/**
 * Writes the row twice so that sales fall between joining and leaving: 蒋文博 is first set to joined,
 * then sells, and only then is set to removed with a departure time.
 */
function invite({ name, state, joined, left, sold = [] }: Talent, at: number) {
  // The index makes the last two digits of the phone, 11 for the first person and 18 for the
  // eighth. Reordering the list therefore changes numbers, and from the ninetieth entry on they
  // would be one digit too long. The staff record is 100 days old, older than the earliest join at
  // 96 days.
  const id = createUser({
    phone: `138000007${11 + at}`,
    realname: name,
    staff: { director_id: people.partner.staffId, real_name: name, create_time: before('100d') },
  })
  // Has to precede the lookup below, which expects a `boss_talents` row for this user.
  allowToSell(id)
  // Anyone with a `joined` age starts as joined, whatever their final state. Without one, the
  // spread adds nothing and `join_team_time` is not touched.
  const join = { state: joined ? states.joined : state, ...(joined && { join_team_time: before(joined) }) }
  const talent = db.one<{ id: string }>('SELECT id FROM boss_talents WHERE talent_id = ?', id)!.id
  db.update('boss_talents', talent, join)
  sold.forEach((sale) => sell(id, sale))
  db.update('boss_talents', talent, { state, ...(left && { departure_time_from_team: before(left) }) })
}

let customers = 0
// Puts the numbering back to the start along with the data, so the same phones and names come out
// again.
withTheData(() => (customers = 0))
const sell = (seller: string, [ago, goods, quantity]: NonNullable<Talent['sold']>[number]) =>
  happened(ago, () => {
    // The counter goes up before use, and padding to seven digits keeps the phone at eleven: the
    // first customer's ends in 0000001. The name is picked with the same number. Each sale brings
    // its own customer, so nobody here buys twice.
    const customer = customerComes({ phone: `1395${`${++customers}`.padStart(7, '0')}`, name: someName(customers) })
    buy({ customer, seller, quantity, goods: goodsNamed(goods) })
  })

/** Pages that nothing else leads to. */
const cards: [
  who: keyof typeof people,
  title: string,
  task_content: string,
  button_name: string,
  button_path: string,
][] = [
  ['partner', 'BOSS会员可以续费了', '提前续费不会损失剩余天数，权益一直不断。', '去续费', '/pages_boss/bossRenew'],
  ['partner', '团队升级有新权益', '看看销售额满多少可以升级，能邀请几位成员。', '看规则', '/pages_boss/bossClassRule'],
  ['invited', '带上团队，成为BOSS', '邀请成员一起做分销，团队出单您也有提成。', '去了解', '/pages_boss/propagatePage'],
  ['almost', '谁赚得最多', '看看达人们的累计收入排行。', '看排行', '/pages_boss/workRanking'],
]

/**
 * Every card gets the same window, from 6 days ago to 20 days ahead, so all of them are still
 * running when seeded.
 */
function addCards() {
  for (const [who, title, task_content, button_name, button_path] of cards) {
    addCard(people[who].id, {
      title,
      task_content,
      button_name,
      button_path,
      task_object: cardObjects.system,
      profile_picture: '/static/images/pages_boss/hotBrand.png',
      task_start_time: before('6d'),
      task_end_time: after('20d'),
    })
  }
}

story(() => {
  for (const [name, config_value, remark] of offers) {
    db.insert('configuration', { id: newId(), type: '会员', name, config_key: `${bossOffers}`, config_value, remark })
  }
  for (const [brand_name, since] of brands) db.insert('shop_brands', { brand_name, entry_time: before(since) })
  // `foundTeam` takes no date, so the team is created first and its `create_time` is then moved
  // back.
  const founded = (ago: Duration, { id }: { id: string }, about: string) =>
    db.update('boss_teams', foundTeam(id, about).id, { create_time: before(ago) })
  db.insert('boss_breaks', { user_id: people.partner.id, from_time: '', to_time: before('100d') })
  // At 101 days the team is older than its first member, who joined 96 days ago.
  founded('101d', people.partner, '一起把好东西带给更多人，新人有老伙伴带。')
  founded('40d', userByPhone(neighbours.hejing)!, '专注母婴和家居好物。')
  invited.forEach(invite)
  addCards()

  // A common start, not a folder: with 'Gift' the path ends in `promotionGift.png`.
  const picture = '/static/images/pages_boss/promotion'
  const pictures = [
    ['新人专享福利海报', '0', 'Gift'],
    ['每日好物推荐海报', '0', 'Goods'],
    ['会员专属活动海报', '2', 'Member'],
  ] as const
  for (const [name, grade, kind] of pictures)
    db.insert('promotion_pictures', { id: newId(), name, grade, imgUrl: `${picture}${kind}.png` })
})
