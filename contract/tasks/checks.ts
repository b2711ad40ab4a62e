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
import { taskTypes, type TaskForm, type TaskSettings } from './tasks'

/**
 * What keeps a task from being published, in the order in which the wizard asks for it. Its steps and the back
 * end check the same: the answer is the text for the merchant, or nothing.
 */
type Check = readonly [fails: boolean, text: string]

export const firstOf = (checks: readonly Check[]) => checks.find(([fails]) => fails)?.[1]

export const isEmpty = (value: unknown) =>
  value === undefined || value === null || value === '' || (Array.isArray(value) && !value.length)

/** The step "工作内容填写". */
export function contentProblem(task: TaskForm) {
  const ofType = (type: number) => is(task.task_type, type)
  return firstOf([
    [isEmpty(task.task_title), '工作标题不能为空！'],
    [isEmpty(task.task_requirements_content), '工作要求不能为空！'],
    [!is(task.no_feedback_task, 1) && isEmpty(task.feedback_requirements_content), '反馈要求不能为空！'],
    [ofType(taskTypes.promotion) && isEmpty(task.promotion_requirements_content), '推广要求不能为空！'],
    [
      ofType(taskTypes.distribution) && !is(task.share_wexin, 1) && isEmpty(task.distribution_platform_content),
      '分销要求不能为空！',
    ],
    [ofType(taskTypes.announcement) && isEmpty(task.announcement_requires_conrtent), '官宣要求不能为空！'],
    [ofType(taskTypes.announcement) && !Number(task.platform), '平台类型不能为空!'],
  ])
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

const later = (one = '', other = '') => (one > other ? one : other)

/** A price without a number, or a number without a price, is a slip. */
export const interactionProblem = (task: TaskForm) =>
  pricedInteractions(task)
    .map(({ settlement_rules, unit_price, quantity }) => {
      const name = interactionNames[settlement_rules]
      return firstOf([
        [!quantity, `请输入${name}数量！`],
        [!(Number(quantity) > 0), `${name}数量不能小于等于0！`],
        [!unit_price, `请输入${name}单价！`],
        [!(Number(unit_price) > 0), `${name}单价不能小于等于0！`],
      ])
    })
    .find(Boolean)

/** Whether the task hands out the combinations of a material, one to each talent. */
export const usesCombinations = (task: Partial<TaskSettings>) =>
  is(task.task_type, taskTypes.announcement) && !!task.material_library_id && is(task.do_users_need_to_create, 0)

export const invites = (task: Partial<TaskSettings>) => is(task.do_you_want_to_invite_tasks, 1) && !isOfficial(task)

/** Work that is about sharing something names what is shared. */
export const needsLinks = (task: Partial<TaskSettings>) => paysForInteractionsOnly(task) || invites(task)

type Days = Pick<TaskForm, 'start_date' | 'end_date' | 'work_start_date' | 'work_end_date'>

/** Days that don't follow each other. `what` is how the page calls the work. */
export function daysProblem(task: Days, today: string, picked: boolean, what = '工作') {
  const { start_date = '', end_date = '', work_start_date = '', work_end_date = '' } = task
  return firstOf([
    [picked && start_date < today, '报名日期开始时间不能小于当前日期！'],
    [start_date > end_date, '报名日期结束时间不能小于开始时间！'],
    [work_start_date < start_date, `${what}有效开始时间不能小于报名开始时间！`],
    [
      picked && later(end_date, work_start_date) > work_end_date,
      `${what}有效结束时间不能小于报名结束日期或${what}有效开始日期！`,
    ],
    [work_start_date > work_end_date, `${what}有效开始时间不能大于结束时间！`],
    [work_end_date < end_date, `报名日期结束时间不能大于${what}有效结束时间！`],
  ])
}
export const overProblem = ({ end_date = '', work_end_date = '' }: Days, today: string, what = '工作') =>
  firstOf([
    [work_end_date < today, `${what}结束有效时间不能小于今天！`],
    [end_date < today, '报名结束日期不能小于今天！'],
  ])

export const tooFewCombinations = (free: number) =>
  `录用人数不能超过推荐分享的商品组合数，当前商品未使用的组合数量为:${free}`

/** The step "基础信息". */
export function conditionsProblem(task: TaskForm, { today, isMember, freeCombinations, picked = false }: Conditions) {
  const { start_date = '', end_date = '', work_start_date = '', work_end_date = '' } = task
  const heads = Number(task.employed_num) || 0
  const [least, most] = [Number(task.minimum_wage), Number(task.maximum_salary)]
  const hasPay = !paysForInteractionsOnly(task) && !paysForInteractionsToo(task)
  return (
    firstOf([
      [usesCombinations(task) && heads > freeCombinations, tooFewCombinations(freeCombinations)],
      [is(task.task_type, taskTypes.promotion) && heads > mostPromoters(isMember), tooManyPromoters(isMember)],
      [!heads, '录用人数不能为空！'],
      [isEmpty(task.task_level), '工作等级不能为空！'],
      [!start_date, '报名开始日期不能为空！'],
      [!end_date, '报名结束日期不能为空！'],
      [!work_start_date, '工作开始日期不能为空！'],
      [!work_end_date, '工作结束日期不能为空！'],
      [!Number(task.estimated_time), '预计用时不能为空!'],
      [!task.expected_time_unit, '用时单位不能为空!'],
      [needsLinks(task) && ['', '[]'].includes(task.share_link ?? ''), '分享链接不能为空！'],
      [paysRange(task) && !most, '最高薪资不能为空！'],
      [paysRange(task) && least > most, '最高薪资不能小于最低薪资！'],
      [hasPay && !least, '最低薪资不能为0！'],
      [least < 0, '薪资不能小于0！'],
    ]) ??
    daysProblem(task, today, picked) ??
    interactionProblem(task) ??
    overProblem(task, today) ??
    firstOf([[taskBudget(task) <= 0, '预计薪资支付不能为0 !']])
  )
}

const daysBetween = (one: string, other: string) =>
  (Date.parse(other.slice(0, 10)) - Date.parse(one.slice(0, 10))) / 86_400_000

/** How many days ahead a task can be scheduled. */
export const mostDaysAhead = 15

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
