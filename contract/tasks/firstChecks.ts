import { is, paysRange } from './budget'
import {
  daysProblem,
  firstOf,
  interactionProblem,
  isEmpty,
  overProblem,
  tooFewCombinations,
  usesCombinations,
} from './checks'
import type { FirstTaskForm } from './firstVersion'
import { taskTypes } from './tasks'

interface Conditions {
  /** "YYYY-MM-DD". */
  today: string
  freeCombinations: number
  picked?: boolean
}

/** The editor leaves empty paragraphs where a text was. */
const isBlank = (html?: string) => !/<img/i.test(html ?? '') && !(html ?? '').replace(/<[^<>]*>|&nbsp;|\s/g, '')

/** What keeps the content of a task of the first version from going on: everything but its audience and its publication. */
export function firstVersionProblem(task: FirstTaskForm, { today, freeCombinations, picked = false }: Conditions) {
  const ofType = (type: number) => is(task.task_type, type)
  const { promotion, announcement, distribution } = taskTypes
  const [heads, least, most] = [task.employed_num, task.minimum_wage, task.maximum_salary]
  return (
    firstOf([
      [!!task.task_title && !task.task_title.trim(), '任务标题不能全部为空格！'],
      [usesCombinations(task) && Number(heads) > freeCombinations, tooFewCombinations(freeCombinations)],
      [isEmpty(task.task_title), '任务标题不能为空！'],
      [isEmpty(task.task_difficulty), '任务难度不能为空！'],
      [ofType(announcement) && isEmpty(task.do_users_need_to_create), '请选择用户是否需要自己撰写分享信息！'],
      [
        ofType(announcement) && is(task.do_users_need_to_create, 0) && isEmpty(task.material_library_id),
        '请选择需要推荐分享的商品！',
      ],
      [ofType(promotion) && isEmpty(task.material_library_id), '素材库不能为空！'],
      [isEmpty(task.overview), '任务简述不能为空！'],
      [ofType(promotion) && isEmpty(task.material_attachment_url), '附件不能为空！'],
      [isBlank(task.task_requirements), '任务要求不能为空！'],
      [isBlank(task.feedback_requirements), '反馈要求不能为空！'],
      [ofType(distribution) && isEmpty(task.distribution_platform_id), '分销平台不能为空！'],
      [ofType(distribution) && isEmpty(task.store_name), '店铺名称不能为空！'],
      [ofType(distribution) && isEmpty(task.distribution_goods), '分销商品不能为空！'],
      [ofType(distribution) && isEmpty(task.product_link), '商品链接不能为空！'],
      [isEmpty(task.salary_type), '薪资类型不能为空！'],
      [isEmpty(least), '薪资不能为空！'],
      [!(Number(least) > 0), '薪资必须大于0！'],
      [isEmpty(heads), '录用人数不能为空！'],
      [!(Number(heads) > 0), '录用人数必须大于0！'],
      [!Number.isInteger(Number(heads)), '录用人数不能是小数！'],
      [!task.work_start_date, '任务开始有效时间不能为空！'],
      [!task.work_end_date, '任务结束有效时间不能为空！'],
      [!task.start_date, '报名开始日期不能为空！'],
      [!task.end_date, '报名结束日期不能为空！'],
      [paysRange(task) && isEmpty(most), '最高薪资不能为空！'],
      [paysRange(task) && Number(least) > Number(most), '最高薪资不能小于最低薪资！'],
    ]) ??
    daysProblem(task, today, picked, '任务') ??
    interactionProblem(task) ??
    overProblem(task, today, '任务')
  )
}
