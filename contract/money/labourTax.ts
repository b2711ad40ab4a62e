/** How the tax on pay for services comes about, amounts in cents. */
export interface LabourTax {
  /** Expenses that are deducted first. */
  deducted: number
  taxable: number
  /** In per cent. */
  rate: number
  quickDeduction: number
  tax: number
  afterTax: number
}

const brackets = [
  { upTo: 20_000_00, rate: 20, quickDeduction: 0 },
  { upTo: 50_000_00, rate: 30, quickDeduction: 2_000_00 },
  { upTo: Infinity, rate: 40, quickDeduction: 7_000_00 },
]

/** Pay of a month up to this is free of tax. */
export const taxFree = 800_00

/** The national rule for what is withheld from the pay of one month. */
export function labourTax(pay: number): LabourTax {
  if (pay <= taxFree) return { deducted: 0, taxable: 0, rate: 0, quickDeduction: 0, tax: 0, afterTax: pay }
  const taxable = pay <= 4_000_00 ? pay - 800_00 : Math.round((pay * 4) / 5)
  const { rate, quickDeduction } = brackets.find(({ upTo }) => taxable <= upTo)!
  const tax = Math.round((taxable * rate) / 100) - quickDeduction
  return { deducted: pay - taxable, taxable, rate, quickDeduction, tax, afterTax: pay - tax }
}
