/*
 * Builds the world around the partners: goods that open a partnership, invitations, divisions with
 * members, customers led through their steps, and settled paydays. Most of it is played through
 * the functions that real requests use, at set moments in the past. Enterprise accounts are opened
 * before anybody joins a division, and customers are looked after last.
 */
import { invitationTarget } from '../../contract/partners/activation'
import { before, today, type Duration } from '../core/clock'
import { db } from '../core/database'
import { newId } from '../core/ids'
import { customerComes } from '../records/customers/arrivals'
import { customerDid } from '../records/customers/doings'
import { claim } from '../records/customers/pool'
import { settleShares } from '../records/boss/shares'
import { lastPayday } from '../records/distribution/paydays'
import { invite } from '../records/partners/activation'
import { joinEnterpriseWeChat, openEnterpriseWeChat } from '../records/partners/enterpriseWeChat'
import { settleCommissions } from '../records/partners/commissions'
import { admit } from '../records/partners/divisions'
import { monthSpan } from '../records/partners/months'
import { needUser, userByPhone } from '../records/people/users'
import { leadingTo } from './customers'
import { neighbours } from './home'
import { face, people } from './people'
import { buy, goodsNamed } from './purchases'
import { goodsPicture } from './samples'
import { callerOf } from './tasks'
import { happened, happenedAt, story } from './story'

/**
 * Prices are in cents, so 19_900 is 199 yuan; the last number is the months.
 */
const partnerGoods = [
  ['1780000000000090001', '高山云雾绿茶 合伙人礼盒', goodsPicture('tea'), '两盒装', 19_900, 2],
  ['1780000000000090002', '云南小粒咖啡 合伙人礼盒', goodsPicture('coffee'), '咖啡加滤杯', 29_990, 2],
  ['1780000000000090003', '全家常备 半年装', goodsPicture('rice'), '大米、茶、洗手液', 89_900, 6],
] as const

/** Each half-month was paid on its payday. */
function payThePast() {
  // Goes back over twelve paydays, the latest first. One second before midnight of a payday lies
  // on the day before, so lastPayday finds the one before it and not the same again.
  for (let day = lastPayday(today()), left = 12; left; left--, day = lastPayday(before('1s', `${day} 00:00:00`))) {
    happenedAt(`${day} 00:00:00`, () => {
      settleCommissions()
      settleShares()
    })
  }
}

/** Somebody whom the partner could still add. The commission grows tenfold when they do. */
function sellToStranger() {
  // The phone is what ties the two visits together: the second gives no name and no partner.
  const phone = '13920269901'
  happened('20d', () => claim(callerOf(people.partner), customerComes({ phone, name: '唐糖' })))
  happened('2h', () =>
    buy({ customer: customerComes({ phone }), quantity: 2, goods: goodsNamed('东北五常大米 10斤装') }),
  )
}

/** Also in the first hours of a month the story is one of this month. */
const lately = (ago: Duration) => [before(ago), monthSpan().from].toSorted().at(-1)!

/**
 * A partner can get at most these ten, as a larger count finds no more names.
 */
const names = ['丁宁', '方圆', '江帆', '姚远', '陆瑶', '孔明月', '白露', '石磊', '夏荷', '宋词']

/** A partner who has led so many customers through so many steps today, and sold them something. */
function lookAfter(phone: string, count: number, steps: number, goods: string, quantity = 1) {
  const by = userByPhone(phone)!.id
  // At one in the morning on the first, two hours ago is still last month, so lately gives the
  // start of this month instead.
  names.slice(0, count).forEach((name, at) =>
    happenedAt(lately('2h'), () => {
      // The number is built from the last two digits of the partner's phone and the position: for
      // a partner ending in 07 the third customer gets 13920700002. Partners need different
      // endings, or they would share customers.
      const customer = customerComes({ by, name, phone: `1392${phone.slice(-2)}${`${at}`.padStart(5, '0')}` })
      leadingTo.slice(0, steps).forEach((did) => customerDid(customer, did, { goods: goodsNamed('纯棉中筒袜 5双装') }))
      // Positions 1, 3, 5 and so on rise, which is five out of ten.
      if (at % 2) customerDid(customer, 'rise', { what: 'Lv2' })
      buy({ customer, quantity, goods: goodsNamed(goods) })
    }),
  )
}

const code = (name: string) => `/static/images/partners/${name}.png`

/**
 * Leaders are given by their staff id, not their user id. The division is 80 days old, so it is
 * there before the first application of 60 days ago.
 */
function found(
  id: string,
  team_id: string,
  leader_id: string,
  team_name: string,
  team_introduction: string,
  picture: string,
) {
  db.insert('divisions', {
    id,
    team_id,
    leader_id,
    team_name,
    team_introduction,
    team_avatar: face(picture),
    supervisor_wechat: `tarvo_${picture}`,
    wechat_qr_code: code('contact'),
    team_wechat_group: code('group'),
    create_time: before('80d'),
  })
}

/**
 * The application is stored first, because admit is given its id; it is let in a day after
 * applying.
 */
function join(division_id: string, phone: string) {
  const id = newId()
  db.insert('division_members', {
    id,
    division_id,
    staff_id: userByPhone(phone)!.staff_id,
    join_status: 1,
    apply_time: before('60d'),
  })
  admit({ id, division_id }, before('59d'))
}

story(() => {
  for (const [goods_id, goods_name, goods_image, suite_name, price_cents, months] of partnerGoods) {
    db.insert('partner_goods', { goods_id, goods_name, goods_image, suite_name, price_cents, months })
  }
  // The last round, with left at 1, skips one of the two: with a target of 30 one has invited 30
  // people and the other 29.
  for (let left = invitationTarget; left; left--) {
    invite(people.invited.staffId, before('20d'))
    if (left > 1) invite(people.almost.staffId, before('20d'))
  }

  sellToStranger()
  payThePast()

  found(
    '1780000000000091001',
    '100001',
    people.supervisor.staffId,
    '高远的部门',
    '每天早上九点开晨会，新伙伴有老伙伴带一个月。',
    'gaoyuan',
  )
  found(
    '1780000000000091002',
    '100002',
    userByPhone(neighbours.hejing)!.staff_id,
    '何静的部门',
    '专注母婴和家居好物，每周六线上分享。',
    'hejing',
  )
  // The supervisor and all neighbours go through this, also those who join no division below.
  for (const phone of [people.supervisor.phone, ...Object.values(neighbours)]) {
    const who = needUser(phone)
    openEnterpriseWeChat(who)
    joinEnterpriseWeChat(who)
  }
  join('1780000000000091001', neighbours.suqing)
  join('1780000000000091001', neighbours.mayuanhang)
  lookAfter(neighbours.suqing, 10, 8, '高山云雾绿茶 250g', 3)
  lookAfter(neighbours.mayuanhang, 4, 5, '高山云雾绿茶 250g')
  lookAfter(people.supervisor.phone, 3, 7, '山茶花保湿面霜 50g')
})
