import type { PageParameters, PaySource } from '@contract/pageParameters'

export type ResultPage = 'success' | 'newPaymentSuccess' | 'samplePaymentSuccess' | 'error' | 'noTransferRecord'

export type Paid = PageParameters['success']

/** So many pages are closed, or the user goes on to a place. */
export type Way = number | 'mineTab' | 'workCentre'

export interface Result {
  /** Without one the page has no title bar. */
  bar?: { title?: string; back: boolean }
  picture: string
  heading: string
  notes?: string[]
  showsAmount?: boolean
  showsSteps?: boolean
  button?: { text: string; leadsTo: Way }
  /** The page that the button names, for whoever came by a shorter way than the one that is counted back. */
  named?: string
  /** Where the page leads by itself when nobody taps the button. */
  timeIsUp?: number
}

const done = '/static/images/pages_task/submitted-successfully.png'
const failed = '/static/images/pages_task/submission-failed.png'

const ofEntryFee = ({ pageData }: Paid) => pageData === '商家入驻'
const ofSample = ({ pageData }: Paid) => pageData === '寄样订单'

/** An order that was started again from an earlier one has fewer pages under it. */
const backFromSample = ({ source }: Paid) => (source === '再买一单' ? 3 : 5)

/**
 * Whoever tops up goes back to the page that had led them there: it shows their money, or the task that they publish
 * or renew. Whoever orders a sample goes on with the work that it is for, or with their orders. What a page sells is
 * seen on it. Others are past the page that told them to pay.
 */
const pagesToClose: Partial<Record<PaySource, number>> = {
  充值: 2,
  发布工作: 2,
  工作续费: 2,
  领取样品: 2,
  我的样品: 1,
  购买: 1,
}
const backFromTopUp = ({ source }: Paid) => (source && pagesToClose[source]) || 3

/** The counts reach back past the page that paid, to the one the user had come from. */
const table: Record<ResultPage, (paid: Paid) => Result> = {
  success: (paid) => ({
    bar: ofEntryFee(paid) ? undefined : { title: paid.title, back: true },
    picture: done,
    heading: '付款成功',
    button: { text: '完成', leadsTo: ofEntryFee(paid) ? 'mineTab' : backFromTopUp(paid) },
  }),
  newPaymentSuccess: (paid) => ({
    picture: done,
    heading: '支付成功',
    showsAmount: true,
    // Whoever has bought something waits for no money.
    ...(paid.source !== '购买' && { showsSteps: true, notes: ['支付到账可能出现延迟，以实际到账为准'] }),
    button: { text: '完成', leadsTo: ofEntryFee(paid) ? 'mineTab' : backFromTopUp(paid) },
    timeIsUp: Math.min(2, backFromTopUp(paid)),
  }),
  samplePaymentSuccess: (paid) => ({
    bar: { title: '支付成功', back: false },
    picture: done,
    heading: '支付成功！',
    showsAmount: true,
    notes: ['可在寄样订单中查看'],
    button: ofSample(paid)
      ? { text: paid.source === '再买一单' ? '返回寄样订单' : '返回达人首页', leadsTo: backFromSample(paid) }
      : undefined,
    named: ofSample(paid)
      ? `/pages_mine/distribution/${paid.source === '再买一单' ? 'sampleOrder' : 'index'}`
      : undefined,
    timeIsUp: ofSample(paid) ? backFromSample(paid) : 2,
  }),
  error: (paid) => ({
    bar: ofSample(paid) ? { title: '支付失败', back: false } : undefined,
    picture: failed,
    heading: '支付失败！',
    showsAmount: true,
    button: { text: '完成', leadsTo: ofEntryFee(paid) ? 'mineTab' : ofSample(paid) ? 1 : backFromTopUp(paid) },
    timeIsUp: backFromTopUp(paid),
  }),
  noTransferRecord: () => ({
    bar: { title: '转入', back: true },
    picture: '/static/images/pages_task/no_data_yet.png',
    heading: '暂未查到您的转账记录',
    notes: ['请您确认转账信息无误后耐心等待', '预计1个小时内到账。'],
    button: { text: '完成', leadsTo: 'workCentre' },
  }),
}

export const resultOf = (page: ResultPage, paid: Paid) => table[page](paid)
