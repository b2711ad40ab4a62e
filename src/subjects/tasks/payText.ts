import { formatMoney } from '@/common/util/money'
import { mostForInteractions, paysForInteractionsOnly, type InteractionTerms } from '@contract/tasks/budget'

type Amount = number | string | null

/** What a task pays. Task records and the rows of task lists name the same fields differently. */
export interface Pay extends InteractionTerms {
  /** 0 = a fixed pay, otherwise a range up to the maximum. */
  salary_type?: Amount
  minimum_wage?: Amount
  maximum_salary?: Amount
  salary_unit_name?: string | null
  salaryType?: Amount
  minimumWage?: Amount
  maximumSalary?: Amount
  salaryUnit?: string | null
}

/** "cents" writes 12.5 as 12.50; "written" keeps the decimals as the merchant typed them. */
export type PaySpelling = 'cents' | 'written'

const textOf = (amount: Amount | undefined) => `${amount ?? ''}`.trim()

function amountsOf(pay: Pay) {
  // Nothing is fixed then; what counts is how much it can come to.
  if (paysForInteractionsOnly(pay)) return [(mostForInteractions(pay) / 100).toFixed(2)]
  const least = textOf(pay.minimum_wage ?? pay.minimumWage)
  const most = Number(pay.salary_type ?? pay.salaryType) ? textOf(pay.maximum_salary ?? pay.maximumSalary) : ''
  return least && most ? [least, most] : least ? [least] : []
}

/** Nobody may take the most that interactions can bring for what everybody gets. */
const upTo = '最高'

interface Piece {
  text: string
  /** Decimals are drawn smaller than what stands before them. */
  small?: boolean
}

function pieces(amount: string, spelling: PaySpelling): Piece[] {
  const [yuan = '', cents = '00'] = (spelling === 'cents' ? formatMoney(amount) : amount).split('.')
  return [{ text: yuan }, { text: `.${cents}`, small: true }]
}

/** The pay as it is drawn, "￥12.50-30.00/次"; nothing for a task without one. */
export function payPieces(pay: Pay, spelling: PaySpelling = 'cents'): Piece[] {
  const [least, most] = amountsOf(pay)
  if (!least) return []
  const unit = pay.salary_unit_name ?? pay.salaryUnit
  const slash = spelling === 'written' && !most && least.includes('.') ? ' / ' : '/'
  return [
    ...(paysForInteractionsOnly(pay) ? [{ text: upTo, small: true }] : []),
    { text: '￥' },
    ...pieces(least, spelling),
    ...(most ? [{ text: '-' }, ...pieces(most, spelling)] : []),
    ...(unit ? [{ text: slash + unit }] : []),
  ]
}

export const payText = (pay: Pay, spelling?: PaySpelling) =>
  payPieces(pay, spelling)
    .map((piece) => piece.text)
    .join('')

/** The amounts alone, for buttons and sentences: "10-20", "最高30.00". */
export const payRange = (pay: Pay) => (paysForInteractionsOnly(pay) ? upTo : '') + amountsOf(pay).join('-')
