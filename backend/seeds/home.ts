/*
 * Supplies a letter to the partners and three further partners, whose customers' purchases fall in
 * the half-month paid last. The story publishes the letter, then creates each partner before any
 * customer, because every customer is brought by a user who must already exist. A reward from no
 * order at all is dated 28 days back on its own.
 */
import { after, before, today, type Duration } from '../core/clock'
import { earn } from '../core/movements'
import { allowToSell } from '../records/boss/talents'
import { customerComes } from '../records/customers/arrivals'
import { customerDid } from '../records/customers/doings'
import { halfMonthPaidOn, lastPayday } from '../records/distribution/paydays'
import { publish } from '../records/system/announcements'
import { openPartnerAccount } from '../records/partners/accounts'
import { someName } from '../records/people/someName'
import { createUser, userByPhone } from '../records/people/users'
import { face, people } from './people'
import { buy, goodsNamed } from './purchases'
import { happened, happenedAt, story } from './story'

const letter = `
  <h3>致每一位伙伴</h3>
  <p>感谢您和我们一起，把靠谱的工作和好商品带给更多人。</p>
  <p>这个月我们做了三件事：</p>
  <ul><li>结算进度写得更清楚，每一笔收入都能查到来源</li><li>首页可以看到热销商品和合伙收益榜</li><li>遇到问题，随时在“我的-帮助与反馈”告诉我们</li></ul>
  <p>祝您工作顺利，收入满满！</p>
  <p style="text-align: right">Tarvo合伙团队</p>`

/** Other partners, by their phone numbers. Nobody signs in as they. */
export const neighbours = { suqing: '13800000011', mayuanhang: '13800000012', hejing: '13800000013' }

/** They share the ranking with the sample one, by the bags that their customers bought in the half-month paid last. */
const partners: [phone: string, name: string, picture: string, joined: Duration, sold: number][] = [
  [neighbours.suqing, '苏晴', 'suqing', '400d', 14],
  [neighbours.mayuanhang, '马远航', 'mayuanhang', '310d', 7],
  [neighbours.hejing, '何静', 'hejing', '90d', 3],
]

function seedPartners() {
  const { first } = halfMonthPaidOn(lastPayday(today()))
  for (const [phone, realname, picture, joined, sold] of partners) {
    const staff = { photo: face(picture), region: '郑州市', create_time: before(joined) }
    const by = createUser({ phone, realname, staff })
    allowToSell(by)
    openPartnerAccount({ staffId: userByPhone(phone)!.staff_id }, after('265d'))
    for (let at = 0; at < sold; at++) {
      // Purchases lie 20 hours apart, starting at 10:00 on the first day. The longest run, 14
      // bags, ends 260 hours later, on the twelfth day at 06:00, so even a half-month of 13 days
      // holds it.
      happenedAt(after(`${at * 20}h`, `${first} 10:00:00`), () => {
        // The partner's last two digits and the padded count keep the customers' numbers distinct:
        // 1393, 11 and 00000 make the first one's eleven digits.
        const customer = customerComes({
          by,
          phone: `1393${phone.slice(-2)}${`${at}`.padStart(5, '0')}`,
          name: someName(at + sold),
        })
        customerDid(customer, 'contact')
        buy({ customer, goods: goodsNamed('头层牛皮通勤包') }, '已完成')
      })
    }
  }
}
// Among the sample partner's own bills nothing is settled that no order of theirs has brought.
happened('28d', () =>
  earn({ key: 'opening of the store', cents: 93_250, user: people.partner.id, by: 'reward', remark: '新店开业奖励' }),
)

story(() => {
  publish(letter, before('2d'))
  seedPartners()
})
