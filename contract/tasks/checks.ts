import {
  interactionNames,
  is,
  isOfficial,
  paysForInteractionsOnly,
  paysForInteractionsToo,
  paysRange,
  pricedInteractions,
  taskBudget,
} from './budget'
import type { FirstTaskForm } from './firstVersion'
import { taskTypes, type TaskForm, type TaskSettings } from './tasks'

/** How long the texts of a task may be, by the name of their field; `content` is that of a step. */
export const taskLimits = {
  task_title: 24,
  overview: 200,
  content: 2000,
  store_name: 24,
  distribution_goods: 24,
  product_link: 255,
} as const
/** The same for tasks of the first version. Formats are part of its texts, and take far more room than the words. */
export const firstLimits = {
  ...taskLimits,
  overview: 150,
  task_requirements: 100_000,
  feedback_requirements: 100_000,
} as const

/**
 * What keeps a task from being published: the text for the merchant, and the field in which it is mended. The wizard marks
 * all of them on its steps, the back end refuses with the first.
 */
export type Check = readonly [fails: boolean, text: string, field?: keyof FirstTaskForm]

export const firstOf = (checks: readonly Check[]) => checks.find(([fails]) => fails)?.[1]

/** The first problem of each field. */
export function byField(checks: readonly Check[]) {
  const problems: Record<string, string> = {}
  for (const [fails, text, field = ''] of checks) if (fails) problems[field] ??= text
  return problems
}

export const isEmpty = (value: unknown) =>
  value === undefined || value === null || value === '' || (Array.isArray(value) && !value.length)

/** The step "工作内容填写". */
export function contentChecks(task: TaskForm): Check[] {
  const ofType = (type: number) => is(task.task_type, type)
  const [isDistribution, isAnnouncement] = [ofType(taskTypes.distribution), ofType(taskTypes.announcement)]
  const lacks = (field: keyof TaskForm, text: string, asked = true): Check => [
    asked && isEmpty(task[field]),
    text,
    field,
  ]
  return [
    [!task.task_title?.trim(), '工作标题不能为空！', 'task_title'],
    lacks('task_requirements_content', '工作要求不能为空！'),
    lacks('feedback_requirements_content', '反馈要求不能为空！', !is(task.no_feedback_task, 1)),
    lacks('promotion_requirements_content', '推广要求不能为空！', ofType(taskTypes.promotion)),
    lacks('distribution_platform_content', '分销要求不能为空！', isDistribution && !is(task.share_wexin, 1)),
    lacks('announcement_requires_conrtent', '官宣要求不能为空！', isAnnouncement),
    [isAnnouncement && !Number(task.platform), '平台类型不能为空!', 'platform'],
  ]
}

/** How many people a merchant may hire for a promotion. */
export const mostPromoters = (isMember: boolean) => (isMember ? 100 : 10)

export const tooManyPromoters = (isMember: boolean) =>
  `当前工作${isMember ? '' : '非'}VIP商家最多只能录用${mostPromoters(isMember)}人`

interface Conditions {
  /** "YYYY-MM-DD". */
  today: string
  isMember: boolean
  /** Combinations of the chosen material that no work uses yet. */
  freeCombinations: number
  /** The merchant has just picked days, so the first one can't lie behind. */
  picked?: boolean
}

/** Of two days. */
export const later = (one = '', other = '') => (one > other ? one : other)

/** A price without a number, or a number without a price, is a slip. */
export const interactionChecks = (task: TaskForm) =>
  pricedInteractions(task).flatMap(({ settlement_rules, unit_price, quantity }): Check[] => {
    const name = interactionNames[settlement_rules]
    const field = 'settlement_amount_json'
    return [
      [!quantity, `请输入${name}数量！`, field],
      [!(Number(quantity) > 0), `${name}数量不能小于等于0！`, field],
      [!unit_price, `请输入${name}单价！`, field],
      [!(Number(unit_price) > 0), `${name}单价不能小于等于0！`, field],
    ]
  })

/** Whether the task hands out the combinations of a material, one to each talent. */
export const usesCombinations = (task: Partial<TaskSettings>) =>
  is(task.task_type, taskTypes.announcement) && !!task.material_library_id && is(task.do_users_need_to_create, 0)

export const invites = (task: Partial<TaskSettings>) => is(task.do_you_want_to_invite_tasks, 1) && !isOfficial(task)

/** Work that is about sharing something names what is shared. */
export const needsLinks = (task: Partial<TaskSettings>) => paysForInteractionsOnly(task) || invites(task)

type Days = Pick<TaskForm, 'start_date' | 'end_date' | 'work_start_date' | 'work_end_date'>

/** Days that don't follow each other. `what` is how the page calls the work. */
export function daysChecks(task: Days, today: string, picked: boolean, what = '工作'): Check[] {
  const { start_date = '', end_date = '', work_start_date = '', work_end_date = '' } = task
  const tooEarly = `${what}有效结束时间不能小于报名结束日期或${what}有效开始日期！`
  return [
    [picked && start_date < today, '报名日期开始时间不能小于当前日期！', 'start_date'],
    [start_date > end_date, '报名日期结束时间不能小于开始时间！', 'end_date'],
    [work_start_date < start_date, `${what}有效开始时间不能小于报名开始时间！`, 'work_start_date'],
    [picked && later(end_date, work_start_date) > work_end_date, tooEarly, 'work_end_date'],
    [work_start_date > work_end_date, `${what}有效开始时间不能大于结束时间！`, 'work_end_date'],
    [work_end_date < end_date, `报名日期结束时间不能大于${what}有效结束时间！`, 'work_end_date'],
  ]
}
export const overChecks = ({ end_date = '', work_end_date = '' }: Days, today: string, what = '工作'): Check[] => [
  [work_end_date < today, `${what}结束有效时间不能小于今天！`, 'work_end_date'],
  [end_date < today, '报名结束日期不能小于今天！', 'end_date'],
]

/** The library counts them as unused. */
export const exceptKept = '（不含为招人中的工作保留的组合）'
export const tooFewCombinations = (free: number) =>
  `录用人数不能超过推荐分享的商品组合数，当前商品未使用的组合数量为:${free}${exceptKept}`

/** The step "基础信息". */
export function conditionsChecks(
  task: TaskForm,
  { today, isMember, freeCombinations, picked = false }: Conditions,
): Check[] {
  const heads = Number(task.employed_num) || 0
  const [least, most] = [Number(task.minimum_wage), Number(task.maximum_salary)]
  const hasPay = !paysForInteractionsOnly(task) && !paysForInteractionsToo(task)
  const whole = paysRange(task) ? 'maximum_salary' : 'minimum_wage'
  return [
    [usesCombinations(task) && heads > freeCombinations, tooFewCombinations(freeCombinations), 'employed_num'],
    [
      is(task.task_type, taskTypes.promotion) && heads > mostPromoters(isMember),
      tooManyPromoters(isMember),
      'employed_num',
    ],
    [!heads, '录用人数不能为空！', 'employed_num'],
    [isEmpty(task.task_level), '工作等级不能为空！', 'task_level'],
    [!task.start_date, '报名开始日期不能为空！', 'start_date'],
    [!task.end_date, '报名结束日期不能为空！', 'end_date'],
    [!task.work_start_date, '工作开始日期不能为空！', 'work_start_date'],
    [!task.work_end_date, '工作结束日期不能为空！', 'work_end_date'],
    [!Number(task.estimated_time), '预计用时不能为空!', 'estimated_time'],
    [!task.expected_time_unit, '用时单位不能为空!', 'expected_time_unit'],
    [needsLinks(task) && ['', '[]'].includes(task.share_link ?? ''), '分享链接不能为空！', 'share_link'],
    [paysRange(task) && !most, '最高薪资不能为空！', 'maximum_salary'],
    [paysRange(task) && least > most, '最高薪资不能小于最低薪资！', 'maximum_salary'],
    [hasPay && !least, '最低薪资不能为0！', 'minimum_wage'],
    [least < 0, '薪资不能小于0！', 'minimum_wage'],
    ...daysChecks(task, today, picked),
    ...interactionChecks(task),
    ...overChecks(task, today),
    // Without anybody to pay, this says nothing about the pay.
    [!!heads && taskBudget(task) <= 0, '预计薪资支付不能为0 !', hasPay ? whole : 'settlement_amount_json'],
    [is(task.task_limited_audience, 1) && !isMember, '此功能VIP商家可用', 'task_limited_audience'],
  ]
}

const daysBetween = (one: string, other: string) =>
  (Date.parse(other.slice(0, 10)) - Date.parse(one.slice(0, 10))) / 86_400_000

/** How many days ahead a task can be scheduled. */
export const mostDaysAhead = 15

/** How often one task can go live. */
export const mostReleases = 60
export const tooManyReleases = `定时发布最多${mostReleases}次。`

/**
 * Whether a task may go live at this moment; `now` and `release` are "YYYY-MM-DD HH:mm:ss". A `free` one may be planned for
 * any day from today on: a time that has passed by then means as soon as possible.
 */
export const releaseProblem = (release: string, now: string, endDate = '', free = false) =>
  firstOf([
    [free ? release.slice(0, 10) < now.slice(0, 10) : release <= now, '定时工作发布时间必须大于当前时间！'],
    [!free && daysBetween(now, release) > mostDaysAhead, `定时工作最多只能选择${mostDaysAhead}天`],
    [!!endDate && release.slice(0, 10) > endDate, '定时发布时间不能晚于报名结束日期！'],
  ])
