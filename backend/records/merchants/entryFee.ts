import { entryFeeKey, entryFeeSetting, usualEntryFees } from '../../../contract/merchants'
import { now } from '../../core/clock'
import { centsOf } from '../../core/cents'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { whenPaid, type Payment } from '../money/payments'
import { configured } from '../system/configuration'
import { merchantRow, type MerchantRow } from './merchants'

const needUnpaid = (id: string) => {
  const merchant = merchantRow(id) ?? refuse('请先填写入驻资料。')
  return merchant.is_fee_due ? merchant : refuse('您已支付过入驻费用，请勿重复支付。')
}

function feeOf({ entry_type }: MerchantRow) {
  const key = entryFeeKey(entry_type)
  return centsOf(configured(entryFeeSetting.type, entryFeeSetting.name, key) ?? usualEntryFees[key])
}

/**
 * A second order that is paid as well is refused, so the provider keeps nobody's money for nothing; so is one from
 * before the applicant became a company, which pays more.
 */
const orderEntry = whenPaid('entry fee', ({ payerId, cents }: Payment<object>) => {
  if (feeOf(needUnpaid(payerId)) !== cents) refuse('入驻类型已变更，请重新支付。')
  db.update('merchants', payerId, { is_fee_due: 0, payment_time: now() })
})

endpoint('POST /task/payForSettledFee', { for: 'user' }, (caller, sent) => {
  const merchant = needUnpaid(caller.id)
  const subject = merchant.entry_type ? '企业商家支付入驻费用' : '个人商家支付入驻费用'
  return orderEntry(caller, { subject, cents: feeOf(merchant), payType: sent.payType, about: {} })
})
