/*
 * Checks for each result page where its button leads and where the page goes by itself, depending
 * on what was paid for. A number is how many pages are closed, a name is a place to go to, and
 * undefined means that there is no button or no time limit.
 */
import { expect, it } from 'vitest'
import { resultOf, type Paid, type ResultPage, type Way } from './results'

const entryFee: Paid = { pageData: '商家入驻' }
const publishing: Paid = { source: '发布工作' }
const bought: Paid = { source: '购买' }
const sample: Paid = { pageData: '寄样订单' }
const sampleAgain: Paid = { ...sample, source: '再买一单' }

// On newPaymentSuccess the way taken alone is capped at 2, so a payment without a source closes 3
// pages by the button but 2 by itself; a purchase closes 1 either way.
it.each<[ResultPage, Paid, string | undefined, Way | undefined, number | undefined]>([
  ['success', {}, '完成', 3, undefined],
  ['success', entryFee, '完成', 'mineTab', undefined],
  ['newPaymentSuccess', {}, '完成', 3, 2],
  ['newPaymentSuccess', entryFee, '完成', 'mineTab', 2],
  ['newPaymentSuccess', { source: '充值' }, '完成', 2, 2],
  ['newPaymentSuccess', publishing, '完成', 2, 2],
  ['newPaymentSuccess', bought, '完成', 1, 1],
  ['samplePaymentSuccess', {}, undefined, undefined, 2],
  ['samplePaymentSuccess', sample, '返回达人首页', 5, 5],
  ['samplePaymentSuccess', sampleAgain, '返回寄样订单', 3, 3],
  ['error', {}, '完成', 3, 3],
  ['error', entryFee, '完成', 'mineTab', 3],
  ['error', sample, '完成', 1, 3],
  ['error', publishing, '完成', 2, 2],
  ['error', bought, '完成', 1, 1],
  ['noTransferRecord', {}, '完成', 'workCentre', undefined],
])('%s after %o leads back by "%s" to %s, by itself to %s', (page, paid, text, way, alone) => {
  const { button, timeIsUp } = resultOf(page, paid)
  expect([button?.text, button?.leadsTo, timeIsUp]).toEqual([text, way, alone])
})

it.each<[Paid, boolean]>([
  [{ source: '充值' }, true],
  [publishing, true],
  [bought, false],
])('after %o money is on its way: %s', (paid, isOnItsWay) =>
  expect(!!resultOf('newPaymentSuccess', paid).showsSteps).toBe(isOnItsWay),
)
