/*
 * Turns a merchant record into labelled lines of text, by one list for a person and another for a
 * company.
 */
import type { Merchant } from '@contract/merchants'

const person: [label: string, field: keyof Merchant][] = [
  ['联系人', 'name'],
  ['联系电话', 'contact_number'],
  ['联系地址', 'company_address'],
  ['身份证号', 'id_number'],
]
const company: typeof person = [
  ['公司名称', 'company_name'],
  ['联系人', 'linkman'],
  ['联系电话', 'linkman_phone'],
  ['公司地址', 'company_address'],
  ['法人姓名', 'name'],
  ['法人身份证号', 'id_number'],
  ['公司联系电话', 'contact_number'],
  ['统一社会信用代码', 'unified_social_credit_code'],
]

/**
 * Type 1, as number or text, takes the company rows; a null or missing field gives an empty text,
 * while 0 stays '0'.
 */
export const profileRows = (merchant: Merchant) =>
  (Number(merchant.entry_type) === 1 ? company : person).map(([label, field]) => ({
    label,
    text: `${merchant[field] ?? ''}`,
  }))
