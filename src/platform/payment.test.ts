// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { closeTopOverlay } from './overlay'
import { requestPayment, resultUnknown } from './payment'

const order = { subject: '任务预算', amount: '1299.00', notify: '/provider/paid?order=7' }
/**
 * Takes the place of `fetch`, so its calls are the notices sent to the back end.
 */
const notices = vi.fn<typeof fetch>()

beforeEach(() => {
  document.body.innerHTML = '<div id="overlays"></div>'
  // The reset also drops answers that an earlier test queued, and makes `calls[0]` this test's own
  // first notice.
  vi.stubGlobal('fetch', notices.mockReset())
})
afterEach(() => void vi.unstubAllGlobals())

/** The cashier's page is fetched first, which takes a busy machine a while. */
const button = (label: string) =>
  vi.waitFor(
    () => {
      const found = [...document.querySelectorAll('button')].find(({ textContent }) => textContent?.trim() === label)
      // Throwing is what makes `waitFor` try again until the time is up.
      if (!found) throw new Error(`no button ${label}`)
      return found
    },
    { timeout: 10_000 },
  )
const pay = (info: object = order) => requestPayment({ provider: 'wxpay', orderInfo: JSON.stringify(info) })

test('a payment counts once the provider has told the back end, and not before', async () => {
  // The promise's executor replaces this at once, so the test decides when the back end answers.
  let accept = (_answer: Response) => {}
  notices.mockReturnValueOnce(new Promise((resolve) => (accept = resolve)))
  const paid = vi.fn()
  const payment = pay().then(paid)
  ;(await button('确认支付')).click()
  await button('支付中…')
  // While it is on its way nothing may call it off: the money could be gone all the same.
  closeTopOverlay()
  // The dialog has outlived the back key, and its own way out is barred too while the notice is
  // pending.
  expect((await button('取消')).disabled).toBe(true)
  expect(paid).not.toHaveBeenCalled()
  accept(new Response('{}'))
  await payment
  expect(paid).toHaveBeenCalledOnce()
  const [address, request] = notices.mock.calls[0]!
  expect(`${address}`).toBe(`${location.origin}/provider/paid?order=7`)
  // Only these fields are compared; the body may carry more.
  expect(JSON.parse(`${request?.body}`)).toMatchObject({ provider: 'wxpay', amount: '1299.00' })
})

test('who leaves after a lost answer may have paid, and nobody says they have not', async () => {
  // A rejected `fetch` doesn't tell whether the request arrived, so the outcome is neither paid
  // nor cancelled.
  notices.mockRejectedValueOnce(new TypeError('network'))
  const payment = pay()
  // The payment may reject before the `expect` below listens, which would count as an unhandled
  // rejection. The original promise still rejects for that check.
  payment.catch(() => {})
  ;(await button('确认支付')).click()
  await vi.waitFor(() => expect(document.body.textContent).toContain('网络异常，请重试'))
  ;(await button('取消')).click()
  await expect(payment).rejects.toMatchObject({ code: resultUnknown })
})

test('a notice that did not get through leaves the user where they can pay again', async () => {
  // A 502 resolves `fetch`, so the status has to be looked at. The same payment stays pending
  // through the failure and is fulfilled by the second answer.
  notices.mockResolvedValueOnce(new Response('', { status: 502 })).mockResolvedValueOnce(new Response('{}'))
  const payment = pay()
  ;(await button('确认支付')).click()
  // Waiting for the message makes sure that the first attempt is over before the button is pressed
  // again.
  await vi.waitFor(() => expect(document.body.textContent).toContain('网络异常，请重试'))
  ;(await button('确认支付')).click()
  await expect(payment).resolves.toBeUndefined()
})

test.each([
  ['取消', { cancelled: true }],
  ['支付失败', { cancelled: false, errMsg: '支付失败' }],
])('%s pays nothing', async (label, outcome) => {
  const payment = pay()
  payment.catch(() => {})
  ;(await button(label)).click()
  await expect(payment).rejects.toMatchObject(outcome)
  // Both ways out end before any notice is sent, unlike the lost answer above, so they can be told
  // apart from a payment that may have happened.
  expect(notices).not.toHaveBeenCalled()
})

test('the back key calls off a payment that has not begun', async () => {
  const payment = pay()
  payment.catch(() => {})
  // Waits until the dialog is up. The same call that did nothing during a running payment ends
  // this one, since nobody has confirmed it.
  await button('确认支付')
  closeTopOverlay()
  await expect(payment).rejects.toMatchObject({ cancelled: true })
})

test('an order is refused that names no amount or another host', async () => {
  await expect(pay({ ...order, amount: '' })).rejects.toMatchObject({ errMsg: '订单信息无效，请重新下单' })
  await expect(requestPayment({ provider: 'alipay', orderInfo: 'no json' })).rejects.toMatchObject({ cancelled: false })
  // This order gets as far as the dialog and is refused only on confirming, still before a notice
  // goes out. Its promise isn't awaited, because the message appears in the dialog.
  void pay({ ...order, notify: 'https://elsewhere.test/paid' })
  ;(await button('确认支付')).click()
  await vi.waitFor(() => expect(document.body.textContent).toContain('通知地址无效'))
  expect(notices).not.toHaveBeenCalled()
})
