import { facility } from './facility'
import { openSheet } from './overlay'
import { cancelled, PhoneError } from './phoneError'

export type PaymentProvider = 'alipay' | 'wxpay'

export interface PaymentRequest {
  provider: PaymentProvider
  /** The order as the back end has written it for the provider. The app hands it on unread. */
  orderInfo: string
}

export interface Payment {
  paymentProviders(): Promise<PaymentProvider[]>
  /**
   * Rejects with `errMsg`, with `cancelled` when the user left without paying, and with the code
   * `resultUnknown` when nobody can say yet whether they have paid.
   */
  requestPayment(request: PaymentRequest): Promise<void>
}

/**
 * The order text that the browser's stand-in for a provider understands. `notify` is an address of the app's own host:
 * when the user pays, `{ provider, subject, amount }` is posted there. Only that notice makes an order count
 * as paid; it may arrive twice. An answer with `refunded` says why the provider has to give the money back.
 */
export interface PlayedOrder {
  subject: string
  /** In yuan, as it is shown. */
  amount: string
  notify: string
}

export const resultUnknown = 8000

function readOrder(text: string): PlayedOrder {
  try {
    const { subject, amount, notify } = JSON.parse(text) as Partial<PlayedOrder>
    if (notify && Number(amount) > 0) return { subject: subject ?? '', amount: `${amount}`, notify }
  } catch {
    // An order that is no JSON is as useless as one without an amount.
  }
  throw new PhoneError('订单信息无效，请重新下单')
}

const browser: Payment = {
  paymentProviders: async () => ['alipay', 'wxpay'],
  async requestPayment({ provider, orderInfo }) {
    const order = readOrder(orderInfo)
    const sheet = () => import('./overlays/PaymentSheet.vue')
    // The back key calls the payment off only as long as nothing has been sent.
    let sent = false
    const props = { provider, order, onPay: () => (sent = true) }
    const outcome = await openSheet<'paid' | 'failed' | 'unknown'>(sheet, props, { keepsBack: () => sent })
    if (outcome === 'failed') throw new PhoneError('支付失败')
    if (outcome === 'unknown') throw new PhoneError('支付结果待确认', false, resultUnknown)
    if (!outcome) throw cancelled()
  },
}

export const { paymentProviders, requestPayment, provide: providePayment } = facility(browser)
