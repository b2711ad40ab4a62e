import { showModal } from '@/platform/overlay'
import { isTop, topPage, type PageRecord } from '@/platform/pageStack'
import { paymentProviders, requestPayment, resultUnknown, type PaymentProvider } from '@/platform/payment'
import { PhoneError } from '@/platform/phoneError'
import type { ApiResponse } from '@contract/envelope'
import { payTypes, type PaymentOrder, type PayType } from '@contract/money'
import type { PageParameters } from '@contract/pageParameters'
import { $message } from './message'
import { $Router } from './router'

const providerOf = (payType: PayType): PaymentProvider => (payType === payTypes.wechat ? 'wxpay' : 'alipay')
const names = { alipay: '支付宝', wxpay: '微信' }

interface Payable<Order> {
  payType: PayType
  /** Places the order, or asks for an unpaid one again. With no answer nothing is paid. */
  order: () => Promise<ApiResponse<Order> | undefined>
  /** The phone has paid. What was bought counts only once the server has heard of it from the provider. */
  paid: (order: Order) => unknown
  /** The payment failed, or the user changed their mind. */
  failed: (order: Order) => unknown
  /** The server doesn't sell it like this, or no longer: what the page offers is to be read again. */
  refused?: () => unknown
}

/** The payment under way. One that the user has left behind gives way to the next one. */
let current: { page: PageRecord } | undefined

/**
 * Orders something and has the phone pay for it, one order at a time however often somebody taps. Belongs
 * into the action of a `useSubmit`: it answers false when the user is still where they were.
 *
 *     payOrder({ payType, order: () => $http.post('/task/payForSettledFee', fee), ...resultPages(amount) })
 */
export async function payOrder<Order extends PaymentOrder>({ payType, order, paid, failed, refused }: Payable<Order>) {
  const page = topPage()
  if (!page || current?.page === page) return false
  const mine = { page }
  current = mine
  try {
    const answer = await order()
    if (answer && !answer.success) refused?.()
    // Nobody wants to be asked for money on another page, after a slow answer.
    if (!answer?.success || current !== mine || !isTop(page)) return false
    const outcome = await pay(providerOf(payType), answer.result.pay)
    if (outcome === 'paid') await paid(answer.result)
    if (outcome === 'failed') await failed(answer.result)
    return !!outcome
  } finally {
    if (current === mine) current = undefined
  }
}

async function pay(provider: PaymentProvider, orderInfo: string) {
  const providers = await paymentProviders().catch((): PaymentProvider[] => [])
  if (!providers.includes(provider)) {
    $message.error(`未检测到${names[provider]}，请安装后再试，或选择其他付款方式`)
    return
  }
  try {
    await requestPayment({ provider, orderInfo })
    return 'paid'
  } catch (error) {
    if (!(error instanceof PhoneError)) throw error
    if (error.code !== resultUnknown) return 'failed'
    await showModal({
      title: '支付结果待确认',
      content: '暂时没有收到支付结果。如果您已付款，请不要重复支付，稍后以账单或订单为准。',
      showCancel: false,
      confirmText: '我知道了',
    })
    return
  }
}

type SuccessPage = 'newPaymentSuccess' | 'samplePaymentSuccess' | 'success'

/** The pages that tell how a payment ended, for `payOrder`. The amount is shown as it is given. */
export function resultPages(
  total_amount: number | string,
  {
    success = 'newPaymentSuccess',
    ...others
  }: { success?: SuccessPage } & Omit<PageParameters[SuccessPage], 'total_amount'> = {},
) {
  const open = (name: SuccessPage | 'error') => () => $Router.push({ name, params: { total_amount, ...others } })
  return { paid: open(success), failed: open('error') }
}
