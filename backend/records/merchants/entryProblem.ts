import { neededForEntry, type MerchantEntry } from '../../../contract/merchants'
import { isResidentId, isMobileNumber } from '../../../contract/numbers'

/** Cards of the first generation have 15 digits and no check character. */
const isIdNumber = (text: string) => /^\d{15}$/.test(text) || isResidentId(text)

const phones: (keyof MerchantEntry)[] = ['contact_number', 'linkman_phone']

/** The first thing that an entry lacks, as its applicant is told; nothing when it can be audited. */
export function entryProblem(entry: MerchantEntry) {
  for (const [field, missing] of neededForEntry(entry.entry_type)) {
    const value = `${entry[field]}`
    if (!value) return missing
    if (field === 'id_number' && !isIdNumber(value)) return `请填写正确的${entry.entry_type ? '法人' : ''}身份证号！`
    if (phones.includes(field) && !isMobileNumber(value)) return '请填写正确的联系电话！'
  }
}
