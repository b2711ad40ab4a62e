/*
 * Judges a first-version task form and returns its checks as a list in which order matters. A
 * caller that takes the first failure, overall or per field, shows the earliest entry, so missing
 * values stand before wrong ones. Rules about days, interactions and combinations come from the
 * checks shared with the current version, with the day rules worded for "任务".
 */
import { is, paysRange } from './budget'
import {
  daysChecks,
  firstLimits,
  interactionChecks,
  isEmpty,
  overChecks,
  tooFewCombinations,
  usesCombinations,
  type Check,
} from './checks'
import type { FirstTaskForm } from './firstVersion'
import { taskTypes } from './tasks'

/**
 * Membership isn't asked for, since none of the checks here depends on it.
 */
interface Conditions {
  /** "YYYY-MM-DD". */
  today: string
  /**
   * Counts only for work that hands out combinations; as many seats as there are free ones still
   * pass.
   */
  freeCombinations: number
  /**
   * When true, `daysChecks` also refuses a sign-up start before today, and a work end before the
   * later of sign-up end and work start.
   */
  picked?: boolean
}

/** The editor leaves empty paragraphs where a text was. */
const isBlank = (html?: string) => !/<img/i.test(html ?? '') && !(html ?? '').replace(/<[^<>]*>|&nbsp;|\s/g, '')

/**
 * Counts the characters of the HTML, tags included, so heavily formatted text can fail with few
 * words. Exactly the limit still passes.
 */
const isLong = (task: FirstTaskForm, field: 'task_requirements' | 'feedback_requirements') =>
  (task[field] ?? '').length > firstLimits[field]

/** What keeps the content of a task of the first version from going on: everything but its audience and its publication. */
export function firstVersionChecks(
  task: FirstTaskForm,
  { today, freeCombinations, picked = false }: Conditions,
): Check[] {
  // Compares by number, so a type that arrives as the text "12" matches 12 as well.
  const ofType = (type: number) => is(task.task_type, type)
  const { promotion, announcement, distribution } = taskTypes
  // Kept as typed, because `isEmpty` has to tell a blank field from a 0; each comparison converts
  // with `Number` itself.
  const [heads, least, most] = [task.employed_num, task.minimum_wage, task.maximum_salary]
  // `!(x > 0)` also catches what is no number, which `x <= 0` would let through. For seats, a
  // blank gets "不能为空", 0 gets "必须大于0", and 2.5 passes both and fails as a fraction. A requirement
  // made of a picture alone counts as filled, while "<p>&nbsp;</p>" is blank.
  return [
    [!!task.task_title && !task.task_title.trim(), '任务标题不能全部为空格！', 'task_title'],
    [usesCombinations(task) && Number(heads) > freeCombinations, tooFewCombinations(freeCombinations), 'employed_num'],
    [isEmpty(task.task_title), '任务标题不能为空！', 'task_title'],
    [isEmpty(task.task_difficulty), '任务难度不能为空！', 'task_difficulty'],
    [
      ofType(announcement) && isEmpty(task.do_users_need_to_create),
      '请选择用户是否需要自己撰写分享信息！',
      'do_users_need_to_create',
    ],
    [
      ofType(announcement) && is(task.do_users_need_to_create, 0) && isEmpty(task.material_library_id),
      '请选择需要推荐分享的商品！',
      'material_library_id',
    ],
    [ofType(promotion) && isEmpty(task.material_library_id), '素材库不能为空！', 'material_library_id'],
    [isEmpty(task.overview), '任务简述不能为空！', 'overview'],
    [ofType(promotion) && isEmpty(task.material_attachment_url), '附件不能为空！', 'material_attachment_url'],
    [isBlank(task.task_requirements), '任务要求不能为空！', 'task_requirements'],
    [isBlank(task.feedback_requirements), '反馈要求不能为空！', 'feedback_requirements'],
    [isLong(task, 'task_requirements'), '任务要求太长，请缩短内容或减少文字格式！', 'task_requirements'],
    [isLong(task, 'feedback_requirements'), '反馈要求太长，请缩短内容或减少文字格式！', 'feedback_requirements'],
    [ofType(distribution) && isEmpty(task.distribution_platform_id), '分销平台不能为空！', 'distribution_platform_id'],
    [ofType(distribution) && isEmpty(task.store_name), '店铺名称不能为空！', 'store_name'],
    [ofType(distribution) && isEmpty(task.distribution_goods), '分销商品不能为空！', 'distribution_goods'],
    [ofType(distribution) && isEmpty(task.product_link), '商品链接不能为空！', 'product_link'],
    [isEmpty(task.salary_type), '薪资类型不能为空！', 'salary_type'],
    [isEmpty(least), '薪资不能为空！', 'minimum_wage'],
    [!(Number(least) > 0), '薪资必须大于0！', 'minimum_wage'],
    [isEmpty(heads), '录用人数不能为空！', 'employed_num'],
    [!(Number(heads) > 0), '录用人数必须大于0！', 'employed_num'],
    [!Number.isInteger(Number(heads)), '录用人数不能是小数！', 'employed_num'],
    [!task.work_start_date, '任务开始有效时间不能为空！', 'work_start_date'],
    [!task.work_end_date, '任务结束有效时间不能为空！', 'work_end_date'],
    [!task.start_date, '报名开始日期不能为空！', 'start_date'],
    [!task.end_date, '报名结束日期不能为空！', 'end_date'],
    [paysRange(task) && isEmpty(most), '最高薪资不能为空！', 'maximum_salary'],
    [paysRange(task) && Number(least) > Number(most), '最高薪资不能小于最低薪资！', 'maximum_salary'],
    ...daysChecks(task, today, picked, '任务'),
    ...interactionChecks(task),
    ...overChecks(task, today, '任务'),
  ]
}
