import type { MerchantEntry } from '../../../contract/merchants'
import { isResidentId } from '../../../contract/numbers'
import { isPhone } from '../../core/read'

type Check = [field: keyof MerchantEntry, problem: string, isRight?: (value: string) => boolean]

/** Cards of the first generation have 15 digits and no check character. */
const isIdNumber = (text: string) => /^\d{15}$/.test(text) || isResidentId(text)

const papers: Check[] = [
  ['id_number_front_url', '请上传身份证头像面！'],
  ['id_number_contrary_url', '请上传身份证国徽面！'],
]
const person: Check[] = [
  ...papers,
  ['name', '请输入姓名！'],
  ['id_number', '请输入身份证号！'],
  ['id_number', '请填写正确的身份证号！', isIdNumber],
  ['contact_number', '请输入联系电话！'],
  ['contact_number', '请填写正确的联系电话！', isPhone],
]
const company: Check[] = [
  ...papers,
  ['business_license_url', '请上传营业执照！'],
  ['name', '请输入法人姓名！'],
  ['id_number', '请输入法人身份证号！'],
  ['id_number', '请填写正确的法人身份证号！', isIdNumber],
  ['company_name', '请输入公司名称！'],
  ['company_address', '请输入公司地址！'],
  ['unified_social_credit_code', '请输入统一社会信用代码！'],
  ['linkman', '请输入公司联系人姓名！'],
  ['linkman_phone', '请输入公司联系人电话！'],
  ['linkman_phone', '请填写正确的联系电话！', isPhone],
]

/** The first thing that an entry lacks, as its applicant is told; nothing when it can be audited. */
export const entryProblem = (entry: MerchantEntry) =>
  (entry.entry_type ? company : person).find(([field, , isRight = Boolean]) => !isRight(`${entry[field]}`))?.[1]
