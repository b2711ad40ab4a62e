import { giftShare } from '../money'
import { interactions, salaryTypes, taskTypes, type Interaction, type SettlementItem, type TaskSettings } from './tasks'

type Terms = Partial<TaskSettings>

/** What decides whether, and how much, a task pays for interactions. */
export type InteractionTerms = Pick<
  Terms,
  'task_type' | 'share_wexin' | 'is_level_system_task' | 'novice_task_number' | 'settlement_amount_json'
>

const { like, collect, comment, forward, browse } = interactions
export const interactionNames: Record<Interaction, string> = {
  [like]: '点赞',
  [collect]: '收藏',
  [comment]: '评论',
  [forward]: '转发',
  [browse]: '浏览',
}

/** Codes arrive as numbers or as digit texts. */
export const is = (code: unknown, value: number) => code !== '' && code !== null && Number(code) === value

export const isOfficial = (task: InteractionTerms) => is(task.is_level_system_task, 1)

/** The platform's own fifth task, and work shared to WeChat: no pay of its own, only for interactions. */
export const paysForInteractionsOnly = (task: InteractionTerms) =>
  (isOfficial(task) && is(task.novice_task_number, 5)) ||
  (is(task.task_type, taskTypes.distribution) && is(task.share_wexin, 1))

/** Published work earns something at once, and more for what people make of it. */
export const paysForInteractionsToo = (task: InteractionTerms) =>
  is(task.task_type, taskTypes.announcement) && !isOfficial(task)

/** Paid by what people make of the work, besides a fixed pay or instead of it. */
export const paysByInteractions = (task: InteractionTerms) =>
  is(task.task_type, taskTypes.announcement) || paysForInteractionsOnly(task)

/** The interactions that this task can pay for, without prices. */
export function interactionsOf(task: InteractionTerms): SettlementItem[] {
  const [alone, besides] = [paysForInteractionsOnly(task), paysForInteractionsToo(task)]
  const rules = alone ? [like, forward, browse] : besides ? [like, collect, comment] : []
  const blank = { unit_price: '', quantity: '' }
  return rules.map((rule) => ({
    settlement_rules: rule,
    settlement_rule_name: `按${interactionNames[rule]}结算`,
    ...blank,
  }))
}

/** What the task pays for interactions; a text that can't be read counts as none. */
export function pricedInteractions(task: InteractionTerms): SettlementItem[] {
  let stored: Partial<SettlementItem>[] = []
  try {
    const parsed: unknown = JSON.parse(task.settlement_amount_json || '[]')
    if (Array.isArray(parsed)) stored = parsed.filter((item) => typeof item === 'object' && item)
  } catch {
    // Told by the check of the form: nothing is paid then.
  }
  return interactionsOf(task).flatMap((row) => {
    const found = stored.find(({ settlement_rules }) => is(settlement_rules, row.settlement_rules))
    const [unit_price, quantity] = [`${found?.unit_price ?? ''}`, `${found?.quantity ?? ''}`]
    return unit_price || quantity ? [{ ...row, unit_price, quantity }] : []
  })
}

/** Whether the pay is a range up to `maximum_salary`. */
export const paysRange = (task: Terms) =>
  is(task.salary_type, salaryTypes.range) && !paysForInteractionsOnly(task) && !paysForInteractionsToo(task)

/** A typed amount as a whole number of its smallest part, cut and never rounded; 0 for what is no number. */
const parts = (amount: unknown, inOne: number) => Math.floor(Number((Number(amount) * inOne).toFixed(4))) || 0

/** The most that interactions add to a pay, in cents. A single one may be worth less than a cent. */
export function mostForInteractions(task: InteractionTerms) {
  const interactions = pricedInteractions(task).map(
    ({ unit_price, quantity }) => parts(unit_price, 10_000) * parts(quantity, 1),
  )
  return Math.floor(interactions.reduce((sum, one) => sum + one, 0) / 100)
}

/** Everybody earns something else then, and more with every hour. */
export const pricesInteractions = (task: InteractionTerms) => mostForInteractions(task) > 0

/** A part of the pay is known only when the published work's figures are. */
export const paysByFigures = (task: InteractionTerms) => paysForInteractionsToo(task) && pricesInteractions(task)

/** The most that one talent earns, in cents. */
export function seatPay(task: Terms) {
  const own = paysForInteractionsOnly(task) ? 0 : parts(paysRange(task) ? task.maximum_salary : task.minimum_wage, 100)
  return own + mostForInteractions(task)
}

/** `task_total` in cents: the pay for all seats of one publication. */
export const taskBudget = (task: Terms) => seatPay(task) * parts(task.employed_num, 1)

/** The part of a budget that gift money pays, in cents. */
export const giftPart = (budget: number, unused: number) => Math.min(giftShare(budget), Math.max(unused, 0))
