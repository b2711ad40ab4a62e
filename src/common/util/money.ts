type Amount = number | string

/**
 * Moves the decimal point in the number's own text. Multiplying by a power of ten would bring the
 * rounding errors back that this module is there to keep out.
 */
function movePoint(value: number, places: number) {
  const [digits, exponent = 0] = `${value}`.split('e')
  return Number(`${digits}e${Number(exponent) + places}`)
}

function decimalPlaces(value: number) {
  const [digits = '', exponent = 0] = `${value}`.split('e')
  return Math.max(0, (digits.split('.')[1]?.length ?? 0) - Number(exponent))
}

/** Rounds by the decimal digits, halves upward: 1.005 becomes 1.01. */
export const roundTo = (value: number, places: number) => movePoint(Math.round(movePoint(value, places)), -places)

/** Both amounts as whole numbers of their common smallest unit, and how many places that unit has. */
function toWholeUnits(a: Amount, b: Amount) {
  const [left, right] = [Number(a), Number(b)]
  const places = Math.max(decimalPlaces(left), decimalPlaces(right))
  return [movePoint(left, places), movePoint(right, places), places] as const
}

/** Arithmetic on amounts without the rounding errors of binary fractions: 0.1 and 0.2 make 0.3. */
export const $cal = {
  accAdd(a: Amount, b: Amount) {
    const [left, right, places] = toWholeUnits(a, b)
    return movePoint(left + right, -places)
  },

  accSub(a: Amount, b: Amount) {
    const [left, right, places] = toWholeUnits(a, b)
    return movePoint(left - right, -places)
  },

  accMul(a: Amount, b: Amount) {
    const [left, right] = [Number(a), Number(b)]
    const [places, rightPlaces] = [decimalPlaces(left), decimalPlaces(right)]
    return movePoint(movePoint(left, places) * movePoint(right, rightPlaces), -places - rightPlaces)
  },

  /** Dividing by nothing gives NaN, never infinity. */
  accDiv(a: Amount, b: Amount) {
    const [left, right] = toWholeUnits(a, b)
    return right === 0 ? NaN : left / right
  },
}

/** Two decimals, whatever comes: 12.5 is "12.50", and what is no number "0.00". */
export function formatMoney(value: Amount | null | undefined) {
  const amount = value === null ? 0 : Number(value)
  if (!Number.isFinite(amount)) return '0.00'
  const cents = roundTo(Math.abs(amount), 2)
  return (amount < 0 && cents ? '-' : '') + cents.toFixed(2)
}

/** Two decimals, the others dropped: nobody is promised a cent that they don't have. */
export function cutMoney(value: Amount | null | undefined) {
  const cents = Math.trunc(movePoint(Number(value) || 0, 2))
  return formatMoney(movePoint(cents, -2))
}

/** At least two decimals, and every one that there is: 12.5 is "12.50", 0.125 stays. */
export function exactMoney(value: Amount | null | undefined) {
  const amount = Number(value) || 0
  return decimalPlaces(amount) > 2 ? `${amount}` : formatMoney(amount)
}

/** Groups the digits before a decimal point by thousands; a text without one stays as it is. */
export const transformMoney = (value: Amount) => `${value}`.replace(/\d(?=(\d{3})+\.)/g, '$&,')

/** Sales figures in little room: 25600 is "2.6W", in units of ten thousand. */
export function formatSalesAmount(value: Amount) {
  const amount = Number(value)
  if (!amount) return '0'
  return amount >= 10_000 ? `${roundTo(amount / 10_000, 1).toFixed(1)}W` : `${roundTo(amount, 2)}`
}

const capitals = '零壹贰叁肆伍陆柒捌玖'
const units = ['', '拾', '佰', '仟']
const groups = ['', '万', '亿', '兆']

function wholeYuanInCapitals(yuan: string) {
  let text = ''
  let zeros = 0
  for (const [index, digit] of [...yuan].entries()) {
    const position = yuan.length - 1 - index
    if (digit === '0') zeros += 1
    else {
      text += (zeros ? '零' : '') + capitals[Number(digit)] + units[position % 4]
      zeros = 0
    }
    // Four zeros in a row are a whole group without a digit, which is not named.
    if (position % 4 === 0 && zeros < 4) text += groups[position / 4]
  }
  return `${text}元`
}

/** The amount in the capital characters of financial documents: 10.5 is 壹拾元伍角. */
export function smallToBig(value: Amount): string {
  const amount = Number(value)
  if (value === '' || Number.isNaN(amount)) return ''
  if (amount < 0) return `负${smallToBig(-amount)}`
  if (amount >= 1e15) return '超出最大处理数字'
  const [yuan = '0', cents = '00'] = formatMoney(amount).split('.')
  const [tenths, hundredths] = [Number(cents[0]), Number(cents[1])]
  const text =
    (yuan === '0' ? '' : wholeYuanInCapitals(yuan)) +
    (tenths ? `${capitals[tenths]}角` : '') +
    (hundredths ? `${capitals[hundredths]}分` : '')
  if (!text) return '零元整'
  return cents === '00' ? `${text}整` : text
}
