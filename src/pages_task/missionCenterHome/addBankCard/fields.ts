import type { MerchantBankAccount } from '@contract/money'

type Account = Omit<MerchantBankAccount, 'id' | 'merchant_id'>

declare module '@/platform/events' {
  interface AppEvents {
    /** A merchant has added a bank account. */
    addUpdateBankCard: undefined
  }
}

/** In the order in which they are asked for. */
export const fields: { name: keyof Account; label: string; placeholder: string; digits?: number; phone?: boolean }[] = [
  { name: 'mobile_phone_number', label: '手机号', placeholder: '与开卡手机号一致', phone: true },
  { name: 'payee', label: '持卡人姓名', placeholder: '点击输入持卡人姓名' },
  { name: 'bank_card_number', label: '银行卡号', placeholder: '点击输入银行卡号', digits: 19 },
  { name: 'bank_name', label: '选择银行', placeholder: '请选择银行' },
  { name: 'branch', label: '开户行', placeholder: '格式：招商银行XXX支行' },
]

/** What to tell about the first field that is still empty. */
export function firstMissing(account: Account) {
  const missing = fields.find(({ name }) => !account[name].trim())
  if (!missing) return ''
  return missing.name === 'bank_name' ? '请选择银行' : `请输入${missing.label}`
}
