/** A card has at least 13 digits; blanks between them may be typed along. */
export function isBankCard(text: string) {
  const digits = text.replace(/\D/g, '')
  if (text.length > 19 || digits.length < 13) return false
  const sum = [...digits].reverse().reduce((total, digit, place) => {
    const value = Number(digit) * (place % 2 ? 2 : 1)
    return total + (value > 9 ? value - 9 : value)
  }, 0)
  return sum % 10 === 0
}

const provinces = new Set(
  '11 12 13 14 15 21 22 23 31 32 33 34 35 36 37 41 42 43 44 45 46 50 51 52 53 54 61 62 63 64 65 71 81 82'.split(' '),
)
const weights = [7, 9, 10, 5, 8, 4, 2, 1, 6, 3, 7, 9, 10, 5, 8, 4, 2]

/** A resident identity number that can exist: province, day of birth and check character are right. */
export function isResidentId(text: string) {
  const parts = /^([1-9]\d)\d{4}((?:18|19|20)\d\d)(\d\d)(\d\d)\d{3}[\dXx]$/.exec(text)
  if (!parts) return false
  const [, province = '', year, month, day] = parts
  // A day that the month lacks runs into the next month.
  const dayExists = new Date(Number(year), Number(month) - 1, Number(day)).getMonth() === Number(month) - 1
  const sum = weights.reduce((total, weight, place) => total + weight * Number(text[place]), 0)
  return provinces.has(province) && dayExists && '10X98765432'[sum % 11] === text[17]?.toUpperCase()
}

export const isMobileNumber = (text: string) => /^1[3-9]\d{9}$/.test(text)

/** Of a phone number's digits, those that are dialled here. */
export const withoutCountry = (digits: string) => digits.replace(/^(?:00)?86(?=1\d{10}$)/, '')

/**
 * What a search for people means: the eleven digits of a whole mobile number, also with the groups, the country's code or
 * the invisible marks that it was pasted with, and anything else as it was typed.
 */
export function searchedPerson(typed: string) {
  const number = withoutCountry(typed.replace(/[^\p{L}\p{N}]/gu, ''))
  return isMobileNumber(number) ? number : typed.trim()
}

/** Keeps the first three and the last four characters of a number that is long enough to hide something. */
export const maskPhone = (text: string) => (text?.length >= 7 ? `${text.slice(0, 3)}****${text.slice(-4)}` : text)
