/*
 * Checks the arithmetic on amounts and the ways they are written: rounded, cut, grouped, shortened
 * and in capital characters. The arithmetic is compared with whole cents, which are exact, over
 * many generated amounts; the formats are compared with fixed texts.
 */
import { expect, test } from 'vitest'
import { $cal, cutMoney, exactMoney, formatMoney, formatSalesAmount, smallToBig, transformMoney } from './money'

const { accAdd, accSub, accMul, accDiv } = $cal

/**
 * Sets the point in the text, so the expected value owes nothing to the functions under test: -5
 * is padded to '005' and becomes -0.05.
 */
const yuan = (cents: number) => {
  const digits = `${Math.abs(cents)}`.padStart(3, '0')
  return Number(`${cents < 0 ? '-' : ''}${digits.slice(0, -2)}.${digits.slice(-2)}`)
}

test('amounts of cents come out to the cent, however large or small', () => {
  // A fixed seed makes every run draw the same amounts, so a failure can be repeated.
  let seed = 20_260_105
  const random = (below: number) => (seed = (seed * 48_271) % 2_147_483_647) % below
  // Each factor stays below 10 ** 6 and the product below 10 ** 12. Even times the highest count,
  // 999, it is a whole number that a double holds exactly.
  const cents = () => random(10 ** random(7)) * random(10 ** random(7))
  const wrong: object[] = []
  for (let round = 0; round < 50_000; round++) {
    const [a, b, count] = [cents() - cents(), cents(), 1 + random(999)]
    const right =
      accAdd(yuan(a), `${yuan(b)}`) === yuan(a + b) &&
      accSub(yuan(a), yuan(b)) === yuan(a - b) &&
      accMul(yuan(b), count) === yuan(b * count) &&
      accDiv(yuan(b * count), count) === yuan(b)
    if (!right) wrong.push({ a, b, count })
  }
  expect(wrong).toEqual([])
})

test('operands may be texts, tiny or no numbers at all', () => {
  expect(accAdd('1.5', '2.25')).toBe(3.75)
  expect(accAdd('', 0.1)).toBe(0.1)
  expect(accAdd(1e-7, 0.2)).toBe(0.2000001)
  expect(accMul(1.5e-7, 3)).toBe(4.5e-7)
  expect(accDiv(0.3, 0.1)).toBe(3)
  expect([accAdd('一', 1), accDiv(5, 0), accDiv(0, 0)]).toEqual([NaN, NaN, NaN])
})

// 1.005 is moved to 100.5 in its text before rounding, which gives 101 cents. -0.001 rounds to no
// cents and so loses its sign.
test.each([
  [12.5, '12.50'],
  [1.005, '1.01'],
  [-1.005, '-1.01'],
  [-0.001, '0.00'],
  ['', '0.00'],
  [null, '0.00'],
  [undefined, '0.00'],
  ['面议', '0.00'],
])('%s as money is %s', (value, expected) => {
  expect(formatMoney(value)).toBe(expected)
})

// 0.29 * 100 is slightly below 29 in binary, and cutting that would lose a cent; moving the point
// in the text gives 29.
test.each([
  [0.29, '0.29', '0.29'],
  [12.349, '12.34', '12.349'],
  ['-3.456', '-3.45', '-3.456'],
  [-0.001, '0.00', '-0.001'],
  ['8.2', '8.20', '8.20'],
  ['', '0.00', '0.00'],
  [null, '0.00', '0.00'],
])('%s is cut to %s, and in full %s', (value, cut, full) => {
  expect([cutMoney(value), exactMoney(value)]).toEqual([cut, full])
})

test.each([
  [1234.5, '1,234.5'],
  ['1234567.10', '1,234,567.10'],
  ['-123.00', '-123.00'],
  [1234, '1234'],
])('groups %s', (value, expected) => {
  expect(transformMoney(value)).toBe(expected)
})

// 9999.999 is below the limit for W when it is compared, and only then rounded up to 10000.
test.each([
  [0, '0'],
  ['abc', '0'],
  [12.5, '12.5'],
  ['3.00', '3'],
  [9999.999, '10000'],
  [10_000, '1.0W'],
  ['25600', '2.6W'],
])('sales of %s are shown as %s', (value, expected) => {
  expect(formatSalesAmount(value)).toBe(expected)
})

// In 100_000_001 the four zeros of the 万 group leave it unnamed, and one 零 stands for the whole
// run of zeros.
test.each([
  ['', ''],
  [0, '零元整'],
  [0.004, '零元整'],
  [1, '壹元整'],
  [10, '壹拾元整'],
  [10.5, '壹拾元伍角'],
  [1.05, '壹元伍分'],
  ['0.5', '伍角'],
  [10_001, '壹万零壹元整'],
  [1_000_100, '壹佰万零壹佰元整'],
  [100_010_000, '壹亿零壹万元整'],
  [100_000_001, '壹亿零壹元整'],
  [8_765_432.19, '捌佰柒拾陆万伍仟肆佰叁拾贰元壹角玖分'],
  [-5, '负伍元整'],
  [1e15, '超出最大处理数字'],
])('%s in capitals is %s', (value, expected) => {
  expect(smallToBig(value)).toBe(expected)
})

test('the largest amount still has its name', () => {
  expect(smallToBig(999_999_999_999_999)).toMatch(/^玖佰玖拾玖兆.*玖元整$/)
})
