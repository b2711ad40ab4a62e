import {
  mostForInteractions,
  paysForInteractionsOnly,
  paysForInteractionsToo,
  paysRange,
  pricedInteractions,
  pricesInteractions,
} from './budget'
import type { SharedLink } from './steps'
import { interactions, type Interaction, type TaskSettings } from './tasks'

/** What one talent's work is worth to its merchant, in whole cents. `seatPay` is the most that the task has set aside. */

/** A count as platforms show it: "999+", "3k+", "1.2w". What is no number counts as nothing. */
export function countOf(shown: unknown) {
  const [, number, unit = ''] =
    /^\s*(\d+(?:\.\d+)?)([kw]?)\+?\s*$/.exec(`${(shown as string | number | null) ?? ''}`) ?? []
  return number ? Math.round(Number(number) * ({ k: 1_000, w: 10_000 }[unit] ?? 1)) : 0
}

/** The interactions that add to a pay, under the names by which `WorkFigures.remark` counts them. */
const counted: Partial<Record<Interaction, string>> = {
  [interactions.like]: 'like',
  [interactions.collect]: 'collect',
  [interactions.comment]: 'comment',
}

interface Figures {
  like: string
  remark: string
}

/** A single interaction may be worth less than a cent, so only the sum is rounded, and never to more than was set aside. */
function priceOf(task: Partial<TaskSettings>, countBy: (interaction: Interaction) => number) {
  const paid = pricedInteractions(task).map(({ settlement_rules, unit_price, quantity }) => {
    const count = Math.min(countBy(settlement_rules), Number(quantity) || 0)
    return Math.round(Number(unit_price) * 10_000 || 0) * count
  })
  return Math.min(Math.round(paid.reduce((sum, one) => sum + one, 0) / 100), mostForInteractions(task))
}

/** What likes, favourites and comments add. */
export function bonusOf(task: Partial<TaskSettings>, figures?: Figures | null) {
  if (!figures?.like || !paysForInteractionsToo(task)) return 0
  let counts: Record<string, unknown>
  try {
    counts = (JSON.parse(figures.remark) as typeof counts | null) ?? {}
  } catch {
    return 0
  }
  return priceOf(task, (interaction) => countOf(counts[counted[interaction] ?? '']))
}

const countedOfLinks: Partial<Record<Interaction, 'like_count' | 'transmit' | 'browse'>> = {
  [interactions.like]: 'like_count',
  [interactions.forward]: 'transmit',
  [interactions.browse]: 'browse',
}

/** What shared links have earned so far: they have no other pay. */
const linksPay = (task: Partial<TaskSettings>, links: SharedLink[]) =>
  priceOf(task, (interaction) => {
    const name = countedOfLinks[interaction]
    return name ? links.reduce((sum, link) => sum + (Number(link[name]) || 0), 0) : 0
  })

export const cents = (yuan: unknown) => Math.round(Number(yuan) * 100) || 0

/** The pay that is expected for this work. What a merchant pays beyond it comes from available money. */
export const expectedPay = (task: Partial<TaskSettings>, figures?: Figures | null) =>
  paysRange(task) ? cents(task.maximum_salary) : cents(task.minimum_wage) + bonusOf(task, figures)

/**
 * What is to be paid for the work as it stands. Interactions are counted from its first day on, so that a part of them
 * may be paid already.
 */
export function duePay(
  task: Partial<TaskSettings>,
  { figures, links, paid }: { figures?: Figures | null; links: SharedLink[]; paid: number },
) {
  const earned = paysForInteractionsOnly(task)
    ? linksPay(task, links)
    : cents(task.minimum_wage) + bonusOf(task, figures)
  return pricesInteractions(task) ? Math.max(earned - paid, 0) : earned
}

/** A merchant who pays from available money too can go up to this many times the expected pay. */
export const mostTimes = 3
export const timesWord = '三'
export const beyondMost = `只能输入预计金额${timesWord}倍以内的数额`

/** How long merchants can evaluate work that they have paid for. Then its talent can use the pay all the same. */
export const evaluationDays = 7
/** By how much they can put that off, once. */
export const extensionDays = 15
