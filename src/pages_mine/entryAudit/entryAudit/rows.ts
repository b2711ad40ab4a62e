/*
 * Lays out a merchant's application as labelled rows, with one set of fields for a person and
 * another for a company.
 */
import type { Merchant } from '@contract/merchants'

type Field = [label: string, field: keyof Merchant]

const person: Field[] = [
  ['联系人', 'name'],
  ['联系电话', 'contact_number'],
  ['身份证号', 'id_number'],
]
/**
 * The same field can mean something else here: `name` is the legal representative, while the
 * contact is `linkman`.
 */
const company: Field[] = [
  ['公司名称', 'company_name'],
  ['联系人', 'linkman'],
  ['联系电话', 'linkman_phone'],
  ['公司地址', 'company_address'],
  ['法人姓名', 'name'],
  ['法人身份证号', 'id_number'],
  ['公司联系电话', 'contact_number'],
  ['统一社会信用代码', 'unified_social_credit_code'],
]

export const rowsOf = (entry: Merchant) => {
  const isPerson = Number(entry.entry_type) === 0
  return [
    { label: '入驻类型', text: isPerson ? '个人入驻' : '企业入驻' },
    ...(isPerson ? person : company).map(([label, field]) => ({ label, text: `${entry[field] ?? ''}` })),
  ]
}
