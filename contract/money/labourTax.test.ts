/*
 * Checks the labour tax at the edges of its rules and one cent past each edge, where the formula
 * or rate changes. Rows are in yuan, results in cents.
 */
import { expect, test } from 'vitest'
import { labourTax } from './labourTax'

// Pay, then deducted expenses, taxable income, rate, quick deduction, tax and what is left, in yuan.
test.each([
  [800, 0, 0, 0, 0, 0, 800],
  [800.01, 800, 0.01, 20, 0, 0, 800.01],
  [4000, 800, 3200, 20, 0, 640, 3360],
  [4000.01, 800, 3200.01, 20, 0, 640, 3360.01],
  [6000, 1200, 4800, 20, 0, 960, 5040],
  [25000, 5000, 20000, 20, 0, 4000, 21000],
  [25000.01, 5000, 20000.01, 30, 2000, 4000, 21000.01],
  [62500, 12500, 50000, 30, 2000, 13000, 49500],
  [62500.01, 12500, 50000.01, 40, 7000, 13000, 49500.01],
])('a pay of %d', (pay, deducted, taxable, rate, quickDeduction, tax, afterTax) => {
  // Rounds because floating point can miss the whole cent: 0.07 * 100 gives 7.000000000000001.
  const cents = (yuan: number) => Math.round(yuan * 100)
  expect(labourTax(cents(pay))).toEqual({
    deducted: cents(deducted),
    taxable: cents(taxable),
    rate,
    quickDeduction: cents(quickDeduction),
    tax: cents(tax),
    afterTax: cents(afterTax),
  })
})
