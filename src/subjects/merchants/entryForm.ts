import type { Problems } from '@/common/use/useForm'
import { isIdCardNumber, isMobileNumber } from '@/common/util/checks'
import { entryLimits, neededForEntry, personLimits, type MerchantEntry, type RecognisedItem } from '@contract/merchants'

/** An entry as it is filled in: whatever hasn't been is missing. */
export type TypedEntry = Partial<MerchantEntry>
type Name = keyof MerchantEntry

/** A text of the entry and how it is typed. */
export interface EntryField {
  name: Name
  label: string
  max: number
  required?: boolean
  placeholder?: string
  numeric?: boolean
  /** Takes a phone number however it is pasted. */
  phone?: boolean
  /** Too long to be read beside its label. */
  long?: boolean
  /** What is taken out while typing. */
  without?: RegExp
}

/** A photographed paper. `owner` tells its file from the user's other ones. */
export interface Paper {
  name: Name
  label: string
  prompt: string
  sample: string
  owner: string
  /** Read by the server, which fills in what it finds. */
  read?: 'idcard' | 'businessLicense'
}

const noHan = /[^\u4e00-\u9fa5]/g
const noDigitOrX = /[^\dXx]/g
const pictures = '/static/images/pages_task'

const card: Paper[] = [
  {
    name: 'id_number_front_url',
    label: '头像面',
    prompt: '上传您的身份证头像面',
    sample: `${pictures}/id_card_front.png`,
    owner: 'front',
    read: 'idcard',
  },
  {
    name: 'id_number_contrary_url',
    label: '国徽面',
    prompt: '上传您的身份证国徽面',
    sample: `${pictures}/id_card_back.png`,
    owner: 'uploadSide',
  },
]
const licence: Paper = {
  name: 'business_license_url',
  label: '营业执照',
  prompt: '上传您的营业执照',
  sample: `${pictures}/business_license.png`,
  owner: 'licenseWupUpload',
  read: 'businessLicense',
}

/** Under their headings, by `entry_type`: a person, a company. */
export const papersOf = (type: unknown): { title: string; papers: Paper[] }[] =>
  Number(type)
    ? [
        { title: '上传法人身份证照', papers: card },
        { title: '上传营业执照', papers: [licence] },
      ]
    : [{ title: '上传身份证照', papers: card }]

/** The field of the entry that each recognised item fills. */
export const recognised: [RecognisedItem, Name][] = [
  ['姓名', 'name'],
  ['公民身份号码', 'id_number'],
  ['单位名称', 'company_name'],
  ['地址', 'company_address'],
  ['社会信用代码', 'unified_social_credit_code'],
]

const contact: EntryField[] = [
  {
    name: 'linkman',
    label: '姓名',
    max: entryLimits.linkman,
    required: true,
    placeholder: '请输入联系人姓名',
    without: noHan,
  },
  { name: 'linkman_phone', label: '联系电话', max: 11, required: true, numeric: true, phone: true },
]

export const personFields: EntryField[] = [
  {
    name: 'name',
    label: '姓名',
    max: personLimits.name,
    required: true,
    placeholder: '请输入联系人姓名',
    without: noHan,
  },
  { name: 'contact_number', label: '联系电话', max: 11, required: true, numeric: true, phone: true },
  { name: 'company_address', label: '联系地址', max: personLimits.company_address, long: true },
  { name: 'id_number', label: '身份证号', max: 18, required: true, without: noDigitOrX },
]
export const contactFields = contact
export const companyFields: EntryField[] = [
  { name: 'name', label: '法人姓名', max: entryLimits.name, required: true, without: noHan },
  { name: 'id_number', label: '法人身份证号', max: 18, required: true, without: noDigitOrX },
  { name: 'company_name', label: '公司名称', max: entryLimits.company_name, required: true, long: true },
  { name: 'company_address', label: '公司地址', max: entryLimits.company_address, required: true, long: true },
  { name: 'contact_number', label: '公司联系电话', max: 11, required: true, numeric: true },
  {
    name: 'unified_social_credit_code',
    label: '统一社会信用代码',
    max: entryLimits.unified_social_credit_code,
    required: true,
    long: true,
    without: /\W/g,
  },
]

type Check = [name: Name, problem: string, isRight?: (text: string) => boolean]

const papers: Check[] = [
  ['id_number_front_url', '身份证头像面不能为空！'],
  ['id_number_contrary_url', '身份证国徽面不能为空！'],
]
const personChecks: Check[] = [
  ['name', '姓名不能为空！'],
  ['contact_number', '联系电话不能为空！'],
  ['contact_number', '请填写正确的联系电话！', isMobileNumber],
  ['id_number', '身份证号不能为空！'],
  ['id_number', '请填写正确的身份证号！', isIdCardNumber],
  ...papers,
]
const companyChecks: Check[] = [
  ['linkman', '姓名不能为空！'],
  ['linkman_phone', '联系电话不能为空！'],
  ['linkman_phone', '请填写正确的联系电话！', isMobileNumber],
  ['name', '法人姓名不能为空！'],
  ['id_number', '法人身份证号不能为空！'],
  ['id_number', '请填写正确的身份证号！', isIdCardNumber],
  ['company_name', '公司名称不能为空！'],
  ['company_address', '公司地址不能为空！'],
  ['contact_number', '公司联系电话不能为空！'],
  ['unified_social_credit_code', '统一社会信用代码不能为空！'],
  ...papers,
  ['business_license_url', '营业执照不能为空！'],
]

/** The first problem of each field, in the order in which the user is led to them. */
function problems(entry: TypedEntry, checks: Check[]) {
  const found: Problems = {}
  for (const [name, problem, isRight = Boolean] of checks) {
    if (!found[name] && !isRight(`${entry[name] ?? ''}`.trim())) found[name] = problem
  }
  return found
}

export const formProblems = (entry: TypedEntry) =>
  problems(entry, Number(entry.entry_type) ? companyChecks : personChecks)
/** The numbers themselves are proven by the server. */
export const wizardProblems = (entry: TypedEntry) => problems(entry, neededForEntry(entry.entry_type))
