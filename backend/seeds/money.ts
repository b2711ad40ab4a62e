/*
 * Gives the sample talent and merchant a past in money. A table lists movements from the oldest to
 * the newest, and each is played through the same functions that move money elsewhere, at its own
 * distance from now. The accounts behind it, for payouts, a bank card and the merchant's own
 * record, are written in a separate story.
 */
import { after, before, type Duration } from '../core/clock'
import { db } from '../core/database'
import { charge, earn, giveGift, payoutFailed, penalise, topUp, transferOut, withdraw } from '../core/movements'
import { seal } from '../core/secrets'
import { addMerchant } from '../records/merchants/merchants'
import { face, people } from './people'
import { happened, story } from './story'

const { talent, merchant } = people

/**
 * The merchant's record below takes the id of the user, so one id serves for the funds and for the
 * person.
 */
const inFunds = { merchant: merchant.id }
const inWallet = { user: talent.id, owner: talent.id }
/**
 * Amounts are kept in whole cents: 1.28 becomes 128. The rounding is needed because products such
 * as 1.1 * 100 are not exact in binary. Entries such as 88 and 66 are cents already and don't pass
 * through here.
 */
const yuan = (amount: number) => Math.round(amount * 100)
/**
 * Takes what a withdrawal or transfer returns and lets its first payout fail, so the money has
 * gone out before it fails. An empty list is passed over.
 */
const fail = ([payout]: { id: string }[]) => payout && payoutFailed(payout.id)

/** What money has done besides being set aside for tasks, and how long ago. */
const history: [ago: Duration, does: (key: string) => unknown][] = [
  ['190d', (key) => earn({ key, cents: 88, by: 'redPacket', ...inWallet })],
  ['170d', (key) => topUp({ key, cents: yuan(3000), title: '支付宝转账', ...inFunds })],
  ['169d', (key) => giveGift({ key, cents: yuan(100), ...inFunds })],
  ['141d', (key) => withdraw({ key, cents: yuan(120), tax: 0, way: '支付宝提现', arrives: after('2h'), ...inWallet })],
  ['96d', (key) => topUp({ key, cents: yuan(5000), title: '支付宝充值', ...inFunds })],
  ['90d', (key) => earn({ key, cents: yuan(36.5), by: 'compensation', remark: '工单GD260000000001', ...inWallet })],
  ['88d', (key) => earn({ key, cents: yuan(1.28), by: 'redPacket', ...inWallet })],
  [
    '66d',
    (key) => withdraw({ key, cents: yuan(1000), tax: yuan(40), way: '银行卡提现', arrives: after('24h'), ...inWallet }),
  ],
  ['62d', (key) => penalise({ key, cents: yuan(50), remark: '工作要求与实际不符，罚款50元', ...inFunds })],
  [
    '60d',
    (key) => transferOut({ key, cents: yuan(200), owner: merchant.id, way: '提现到支付宝', arrives: after('24h') }),
  ],
  ['45d', (key) => earn({ key, cents: yuan(58.2), by: 'orders', ...inWallet })],
  ['40d', (key) => earn({ key, cents: yuan(25), by: 'team', ...inWallet })],
  [
    '33d',
    (key) => fail(withdraw({ key, cents: yuan(60), tax: 0, way: '支付宝提现', arrives: after('2h'), ...inWallet })),
  ],
  [
    '31d',
    (key) => charge({ key, cents: yuan(1), user: talent.id, way: '实名认证', remark: '实名信息填写错误，重新认证' }),
  ],
  ['16d', (key) => topUp({ key, cents: yuan(1800), title: '支付宝充值', ...inFunds })],
  [
    '12d',
    (key) =>
      fail(transferOut({ key, cents: yuan(100), owner: merchant.id, way: '提现到支付宝', arrives: after('24h') })),
  ],
  ['3d', (key) => earn({ key, cents: yuan(18), by: 'promotion', thawTime: after('7d'), ...inWallet })],
  ['1d', (key) => earn({ key, cents: 66, by: 'redPacket', ...inWallet })],
  ['2h', (key) => giveGift({ key, cents: yuan(60), ...inFunds })],
  ['30m', (key) => withdraw({ key, cents: yuan(50), tax: 0, way: '支付宝提现', arrives: after('2h'), ...inWallet })],
]

// The key comes from the position, 'seed 0' for the first entry, so an entry put in the middle
// changes the keys of all after it. Times such as after('2h') are worked out when the entry is
// played, not when the table is built.
history.forEach(([ago, does], at) => happened(ago, () => does(`seed ${at}`)))

story(() => {
  const alipay = (openId: string, name: string) => ({ alipay_openid: openId, alipay_account: name })
  db.update('staff', talent.staffId, alipay('alipay-seed-talent', talent.realname))
  db.update('staff', merchant.staffId, alipay('alipay-seed-merchant', merchant.realname))
  // The card number goes in through seal, not as it is written here.
  db.insert('bank_cards', {
    id: '1780000000000030001',
    parent_id: talent.staffId,
    parent_id_name: talent.realname,
    create_time: before('80d'),
    bank_name: '招商银行',
    branch_information: '郑州农业路支行',
    bank_card_number: seal('6214850102030407'),
    account_holder: talent.realname,
    bind_mobile_number: talent.phone,
    place_account_opening: '河南省郑州市',
  })
  // Created and paid for 300 days ago, which is before the first movement in the table, 190 days
  // back.
  addMerchant({
    id: merchant.id,
    create_time: before('300d'),
    entry_type: 0,
    name: merchant.realname,
    contact_number: merchant.phone,
    company_address: '郑州市金水区花园路1号',
    id_number: '410102199203150021',
    merchant_nickname: '周成的小店',
    avatar_url: face('zhoucheng'),
    brief_introduction: '社区生活好物，欢迎探店。',
    id_number_front_url: '/static/images/pages_task/id_card_front.png',
    id_number_contrary_url: '/static/images/pages_task/id_card_back.png',
    payment_time: before('300d'),
  })
})
