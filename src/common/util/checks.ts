import { isMobileNumber, withoutCountry } from '@contract/numbers'

export { isBankCard, isMobileNumber, isResidentId, maskPhone } from '@contract/numbers'

const matches = (form: RegExp) => (text: string) => form.test(text)

/** Of a number that is typed or pasted, in groups or with the country's code, what is dialled here. */
export const typedPhone = (typed: string) => withoutCountry(typed.replace(/\D/g, '')).slice(0, 11)

/** What is wrong with a typed phone number, as the user is told it; nothing when it can be used. */
export function phoneProblem(phone: string, missing = '请输入手机号') {
  if (!phone) return missing
  return isMobileNumber(phone) ? '' : '请输入正确的手机号'
}

/** The form only: 15 digits, or 18 characters of which the last may be an X. */
export const isIdCardNumber = matches(/^(\d{15}|\d{17}[\dXx])$/)

export const isEmail = matches(/^[A-Za-z\d][\w-]+@[A-Za-z\d]+\.[A-Za-z]{2,4}$/)

/** Letters and digits, and some of both. */
export const isPassword = (text: string, shortest: number, longest: number) =>
  /^[A-Za-z\d]+$/.test(text) &&
  /\d/.test(text) &&
  /[A-Za-z]/.test(text) &&
  text.length >= shortest &&
  text.length <= longest

export function isJSON(value: unknown) {
  if (typeof value !== 'string') return false
  try {
    JSON.parse(value)
    return true
  } catch {
    return false
  }
}
