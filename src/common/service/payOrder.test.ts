// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import type { PayType } from '@contract/money'
import { stack } from '@/platform/pageStack'
import { providePayment, resultUnknown } from '@/platform/payment'
import { cancelled, PhoneError } from '@/platform/phoneError'
import { payOrder } from './payOrder'

/**
 * `payOrder` compares page records by identity, so two calls of this stand for two different pages
 * even with equal ids.
 */
const page = (id: number) => ({ id, path: '/shop', params: {} })
const placed = (pay = 'order text') => ({ success: true, code: 200, message: '', result: { pay } })
const [requestPayment, paid, failed] = [vi.fn(), vi.fn(), vi.fn()]

const pay = (order: () => Promise<ReturnType<typeof placed>>, payType: PayType = 2) =>
  payOrder({ payType, order, paid, failed })

beforeEach(() => {
  document.body.innerHTML = '<div id="overlays"></div>'
  // Without a page on top, `payOrder` answers false before it places any order.
  stack.splice(0, stack.length, page(1))
  for (const mock of [requestPayment, paid, failed]) mock.mockReset()
  providePayment({ requestPayment, paymentProviders: async () => ['alipay', 'wxpay'] })
})

test('several taps place one order, and the next one can follow', async () => {
  const order = vi.fn(async () => placed())
  // The first call sets `current` before it waits for its order. The other two start in the same
  // tick, find their own page there and answer false without ordering.
  expect(await Promise.all([pay(order), pay(order), pay(order)])).toEqual([true, false, false])
  expect(order).toHaveBeenCalledOnce()
  expect(requestPayment).toHaveBeenCalledExactlyOnceWith({ provider: 'alipay', orderInfo: 'order text' })
  expect(paid).toHaveBeenCalledExactlyOnceWith({ pay: 'order text' })
  // This gets through on the same page only because `finally` has cleared `current`.
  await pay(order, 1)
  expect(requestPayment).toHaveBeenLastCalledWith({ provider: 'wxpay', orderInfo: 'order text' })
})

test.each([
  ['cancelled', cancelled(), true],
  ['failed', new PhoneError('支付失败'), true],
  ['without a known result', new PhoneError('处理中', false, resultUnknown), false],
])('a payment that was %s buys nothing, and is called failed only when it is sure', async (_, error, sure) => {
  requestPayment.mockRejectedValue(error)
  const done = pay(async () => placed())
  // With an unknown result, `payOrder` waits for the dialog to be closed, so awaiting `done`
  // before the click would hang.
  if (!sure) {
    await vi.waitFor(() => expect(document.body.textContent).toContain('请不要重复支付'))
    ;[...document.querySelectorAll('button')].at(-1)!.click()
  }
  // A sure failure counts as an outcome and gives true. An unknown one gives false, and neither
  // callback runs.
  expect(await done).toBe(sure)
  expect(failed).toHaveBeenCalledTimes(sure ? 1 : 0)
  expect(paid).not.toHaveBeenCalled()
})

test('asks for no money after a refusal, nor for one whom the phone offers no way to pay', async () => {
  // The code stays 200 here: `success` alone decides whether money is asked for.
  await pay(async () => ({ ...placed(), success: false }))
  providePayment({ paymentProviders: async () => ['alipay'] })
  await pay(async () => placed(), 1)
  expect(document.body.textContent).toContain('未检测到微信')
  // A rejected order passes through to the caller, yet still releases the page, as the payment
  // below needs.
  await expect(pay(() => Promise.reject())).rejects.toBeUndefined()
  expect(requestPayment).not.toHaveBeenCalled()
  await pay(async () => placed())
  expect(requestPayment).toHaveBeenCalledOnce()
})

test('a slow order never asks for money once the user has gone elsewhere or ordered anew', async () => {
  // The promise inside `order` is created during the call of `pay`, so `answer` is already the
  // real resolver when the next line has run.
  let answer = (_order: ReturnType<typeof placed>) => {}
  const slow = pay(() => new Promise((resolve) => (answer = resolve)))
  stack.push(page(2))
  await pay(async () => placed('other page'))
  stack.pop()
  await pay(async () => placed('second try'))
  // Page 1 is on top again by now, so `isTop` would let this through. It stops because `current`
  // is no longer the object that the slow call has set.
  answer(placed('first try'))
  expect(await slow).toBe(false)
  expect(requestPayment.mock.calls.map(([{ orderInfo }]) => orderInfo)).toEqual(['other page', 'second try'])
})
