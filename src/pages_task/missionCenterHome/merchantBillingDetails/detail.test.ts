/*
 * Checks how a bill becomes a signed amount, labelled rows, progress steps and the choice whether
 * its task can be opened. Each case overrides a few fields of one complete base bill, so that it
 * shows just what its result depends on.
 */
import { describe, expect, it } from 'vitest'
import type { MerchantBill } from '@contract/money'
import { amountOf, opensTask, rowsOf, stepsOf } from './detail'

const bill = (fields: Partial<MerchantBill>) =>
  ({
    type: 1,
    type_name: '转入',
    title: '支付宝充值',
    task_name: '',
    money: 100,
    deducting_gift_money: '0.00',
    withdraw_method: 2,
    create_time: '10:00',
    thaw_time: null,
    end_time: null,
    amount_to_be_settled: '0.00',
    available_balance: '100.00',
    ...fields,
  }) as MerchantBill
/**
 * Gives undefined when the bill has no row of that label, but an empty string when the row is
 * there without a text; the cases below tell the two apart.
 */
const row = (fields: Partial<MerchantBill>, label: string) =>
  rowsOf(bill(fields)).find((one) => one.label === label)?.text

describe('a bill in detail', () => {
  // A freeze adds its gift money whichever sign that has, 100 + 20 = 120.00, and an empty gift
  // counts as 0. The other types take the sign of their look.
  it.each<[Partial<MerchantBill>, string]>([
    [{ type: 1 }, '+100.00'],
    [{ type: 2, money: 12.345 }, '-12.35'],
    [{ type: 5, deducting_gift_money: '-20' }, '￥120.00'],
    [{ type: 5, deducting_gift_money: '20' }, '￥120.00'],
    [{ type: 5, deducting_gift_money: '' }, '￥100.00'],
  ])('%o comes to %s', (fields, amount) => expect(amountOf(bill(fields))).toBe(amount))

  // The sign of the gift money picks the label and is then dropped, so -20 and 20 both read ￥20.
  // Without a payment method a refund has no such row, while a settlement keeps it with an empty
  // text.
  it.each<[Partial<MerchantBill>, string, string | undefined]>([
    [{ type: 5, deducting_gift_money: '-20' }, '赠送金', '￥20'],
    [{ type: 5, deducting_gift_money: '20' }, '赠送金抵扣', '￥20'],
    [{ type: 5, amount_to_be_settled: '-300.00' }, '冻结余额', '￥300.00'],
    [{ type: 1, withdraw_method: 4 }, '支付方式', '可用余额'],
    [{ type: 3, withdraw_method: 4 }, '支付方式', '可用金额'],
    [{ type: 3, withdraw_method: 0 }, '支付方式', ''],
    [{ type: 4, withdraw_method: 0 }, '支付方式', undefined],
    [{ type: 4, deducting_gift_money: '-34.00' }, '赠送金', '￥34.00'],
    [{ type: 4, task_name: '探店' }, '工作名称', '探店'],
    [{ type: 2 }, '支付方式', undefined],
    [{ type: 3 }, '工作名称', undefined],
    [{ type: 6, remark: '罚款50元' }, '处罚结果', '罚款50元'],
  ])('%o says "%s" %s', (fields, label, text) => expect(row(fields, label)).toBe(text))

  it.each<[string, Partial<MerchantBill>, string[]]>([
    ['a payout on its way', { type: 2, type_name: '转出', thaw_time: '11:00' }, ['发起转出', '平台结算中']],
    ['a payout that has arrived', { type: 2, type_name: '转出', end_time: '12:00' }, ['发起转出', '到账']],
    ['a settlement', { type: 3, type_name: '结算', thaw_time: '11:00' }, ['发起结算', '预计结算时间']],
    ['no service fee', { type: 3, title: '技术服务费支出' }, []],
    ['no service fee by its other name', { type: 3, title: '技术服务费' }, []],
    ['no money that has come in', { type: 1, end_time: '12:00' }, []],
  ])('follows %s', (_, fields, titles) => {
    const steps = stepsOf(bill(fields))
    expect(steps.map(({ title }) => title)).toEqual(titles)
    // Of the steps that remain, the last one has status 1 and those before it 0, so a payout
    // without an end time has its 1 on the second step.
    expect(steps.map(({ status }) => status)).toEqual(titles.map((_title, at) => (at === titles.length - 1 ? 1 : 0)))
  })

  it('opens the task of a bill, but nothing for samples', () => {
    expect(opensTask(bill({ task_name: '探店' }))).toBe(true)
    expect(opensTask(bill({ task_name: '寄样工作 9' }))).toBe(false)
    expect(opensTask(bill({ task_name: '' }))).toBe(false)
  })
})
