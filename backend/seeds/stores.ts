/*
 * Furnishes the partner's store with invitation settings, visits, four distributors and three
 * orders that came through them. The distributors join at different times in the past, and the
 * orders are placed later than the joining of those they name. An order finds its distributor by
 * rank in joining, so the order of friends and the numbers in brought belong together.
 */
import { invitationSettings } from '../../contract/people/memberships'
import { before, type Duration } from '../core/clock'
import { db } from '../core/database'
import { newId } from '../core/ids'
import { addDistributor } from '../records/stores/distributors'
import { visit } from '../records/stores/effects'
import './account'
import './partners'
import { customerIds } from './customers'
import { people } from './people'
import { buy, goodsNamed } from './purchases'
import { happened, story } from './story'

/** The desk of the partner's store: who sells for it, and what came by them. */
const { partner } = people

/**
 * Listed from the longest ago to the latest, so that a place here equals the rank by
 * associated_date.
 */
const friends: [joined: Duration, nickname: string, mobile: string, avatar: string][] = [
  ['150d', '小满的茶桌', '13920311001', 'expert_1'],
  ['96d', '阿宽', '13920311002', 'expert_2'],
  ['41d', '爱笑的柚子', '13920311003', 'expert_3'],
  ['6d', '周末去露营', '13920311004', 'expert_4'],
]

const settings = { wx_invite_title: '邀请您一起经营好物小店', wx_invite_image: '/static/images/login/logo.png' }

story(() => {
  // Each setting becomes a row of its own, and the shared type holds them together as one group.
  for (const [config_key, config_value] of Object.entries(settings)) {
    db.insert('configuration', {
      id: newId(),
      type: `${invitationSettings}`,
      name: '分销邀请',
      config_key,
      config_value,
    })
  }

  // Most people look in the evening, and some of them again.
  for (let at = 0; at < 240; at++) visit(partner.id, `visitor ${at % 83}`, before(`${at * 171 + 5}m`))
})

for (const [ago, nickname, mobile, face] of friends) {
  happened(
    ago,
    () => void addDistributor(partner.id, { nickname, mobile, avatar: `/static/images/distribution/${face}.png` }),
  )
}

/** Customers have come back through what the first two pass on. */
const brought: [ago: Duration, by: number, customer: string, goods: string][] = [
  ['24d', 0, customerIds.liqiang, '云南小粒咖啡 挂耳20包'],
  ['12d', 1, customerIds.zhengxue, '山茶花保湿面霜 50g'],
  ['5d', 0, customerIds.liqiang, '东北五常大米 10斤装'],
]
// by counts from 0: 0 is the friend who joined 150 days ago, 1 the one of 96 days ago.
for (const [ago, by, customer, goods] of brought) {
  happened(ago, () => {
    const sellers = 'SELECT openid FROM store_distributors WHERE user_id = ? ORDER BY associated_date'
    // A number beyond those who have joined finds no row and throws.
    const { openid: distributor } = db.all<{ openid: string }>(sellers, partner.id)[by]!
    buy({ customer, distributor, goods: goodsNamed(goods) }, '已完成')
  })
}
