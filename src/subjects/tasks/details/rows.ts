import { $cal } from '@/common/util/money'
import { moment } from '@/common/util/moment'
import { paysByInteractions, paysForInteractionsOnly } from '@contract/tasks/budget'
import { needsLinks } from '@contract/tasks/checks'
import { isFirstVersion } from '@contract/tasks/firstVersion'
import { publicationTypes, taskStates, taskTypes, type SettlementItem, type Task } from '@contract/tasks/tasks'
import type { AnnouncementRequirements, DistributionRequirements, PromotionRequirements } from '@contract/tasks/steps'
import { detailsToRead, stepsToRead } from '../stepText'

/** What is told of a task on one line. Without a text the line is left out. */
export type Row = [label: string, text: string | number | false | undefined]

/** What stands between the lines: a gap, or a part that takes more than a line. */
export type Line = Row | 'gap' | 'settlement' | 'work' | 'feedback' | 'attachments'
export const isRow = (line: Line): line is Row => typeof line !== 'string'

const yes = (flag: unknown, when = 1) => (Number(flag) === when ? '是' : '否')
const date = (text: string) => (text ? moment(text).format('YYYY年MM月DD日') : '')

const skill = ({ task_skill_type, task_skill_name, task_skill_level }: Task) =>
  task_skill_type ? `${task_skill_name} ${task_skill_level}级` : '无'

const announcement = ({ task_type, do_users_need_to_create, material_product_name }: Task): Row[] =>
  task_type === taskTypes.announcement
    ? [
        ['用户是否需要自己撰写推荐分享信息？', yes(do_users_need_to_create)],
        ['需要推荐分享的商品', !do_users_need_to_create && material_product_name],
      ]
    : [['素材库', task_type === taskTypes.promotion && material_product_name]]

export function distribution({ task_type, share_wexin, distribution_platform_content }: Task): Row[] {
  if (task_type !== taskTypes.distribution || share_wexin === 1) return []
  const { platform, store_name, distribution_goods, product_link } =
    detailsToRead<DistributionRequirements>(distribution_platform_content)
  return [
    ['分销平台', platform],
    ['店铺名称', store_name],
    ['分销商品', distribution_goods],
    ['商品链接', product_link],
  ]
}

/** When talents can apply, and when they work. */
export const timeRows = ({ start_date, end_date, work_start_date, work_end_date }: Task) => [
  { label: '报名时间', text: `${start_date} 至 ${end_date}` },
  { label: '工作时间', text: `${work_start_date} 至 ${work_end_date}` },
]

export const numerals = '一二三四五六七八九十'

const units: Partial<Record<number, string>> = {
  1: '一个点赞',
  2: '一个收藏',
  3: '一个评论',
  4: '一个转发',
  5: '一个浏览',
}
const mostOf = ({ unit_price, quantity }: SettlementItem) => Number($cal.accMul(unit_price, quantity)).toFixed(2)

/** How published work is paid: at once, where it is, and for what people do with it. */
export const settlementRows = (task: Task) => [
  ...(paysForInteractionsOnly(task) ? [] : [{ label: '发布结算金额', text: `发布即得${task.minimum_wage}元` }]),
  ...task.settlement_rules.map((rule) => {
    const unit = units[rule.settlement_rules]
    const text = unit ? `${unit}${rule.unit_price}元，最多可获得${mostOf(rule)}元` : ''
    return { label: rule.settlement_rule_name, text }
  }),
]

const releases = (task: Task, form: (time: string) => string = (time) => time) =>
  task.publication_type === publicationTypes.scheduled
    ? task.release_time_list.map(({ release_time }) => `\n${form(release_time)}`).join('')
    : ''

/** What a merchant reads of a task that isn't running. */
export const merchantRows = (task: Task): Line[] => [
  ['未通过原因', task.task_status === taskStates.rejected && task.review_remarks],
  ['工作标题', task.task_title],
  ['工作ID', task.task_number],
  ['工作类型', task.task_type_name],
  ...announcement(task),
  ['创建时间', task.create_time],
  ['报名开始日期', task.start_date],
  ['报名结束日期', task.end_date],
  'gap',
  ['是否是会员工作', yes(task.is_membership_task)],
  ['是否是官方工作', yes(task.is_level_system_task)],
  ['工作等级', task.is_level_system_task === 1 && `${task.task_level}`],
  ['工作序号', task.is_level_system_task === 1 && `${task.novice_task_number}`],
  ['技能', skill(task)],
  'gap',
  ['是否需要报名审核', task.is_register_review === 1 ? '不需要审核' : '需要审核'],
  ['工作限定人群', task.task_limited_audience_name],
  ['是否三天内不能报名', yes(task.three_day_restriction)],
  ['是否只发给关注用户', yes(task.task_limited_audience)],
  ['是否需要用户反馈', yes(task.no_feedback_task, 0)],
  'gap',
  ...distribution(task),
  ['发布方式', task.publication_type_name + releases(task)],
  ['薪资', !paysByInteractions(task) && payOf(task)],
  ['录用人数', `${task.employed_num}人`],
  // Both don't fit into a phone's line.
  ['工作有效时间', `${date(task.work_start_date)} -\n${date(task.work_end_date)}`],
  'settlement',
  'work',
  'feedback',
]

const payOf = ({ salary_type, minimum_wage, maximum_salary, salary_unit_name }: Task) =>
  `￥${minimum_wage}${salary_type === 1 ? `~￥${maximum_salary}` : ''} /${salary_unit_name}`

const publications: Record<number, string> = {
  [publicationTypes.byHand]: '手动发布',
  [publicationTypes.atOnce]: '审核通过后立即发布',
  [publicationTypes.scheduled]: '定时发布',
}

/** Everything besides the steps that talents will be given or asked for: nobody approves what they haven't seen. */
function handedOver(task: Task, platform: string): Row[] {
  if (task.task_type !== taskTypes.announcement) return []
  const { manufacture, commodity, product_link } = detailsToRead<AnnouncementRequirements>(
    task.announcement_requires_conrtent,
  )
  return [
    ['平台类型', platform],
    ['是否需要用户自己制作作品', manufacture],
    ['官宣商品', commodity],
    ['商品链接或口令', product_link],
  ]
}

/** The files that talents are given, as records hold them. */
export const attachmentsOf = (task: Task) =>
  isFirstVersion(task)
    ? task.material_attachment_url
    : detailsToRead<PromotionRequirements>(task.promotion_requirements_content).attachments

const sharedLinks = (task: Task): Row[] => {
  if (!needsLinks(task)) return []
  const lines = stepsToRead(task.share_link).map(({ src }, at) => `第${numerals[at]}条：${src}`)
  return [['分享链接', lines.join('\n')]]
}

/** What staff read before they decide on a task. */
export const auditRows = (task: Task, platform = ''): Line[] => [
  ['未通过原因', task.task_status === taskStates.rejected && task.review_remarks],
  ['商家名称', task.merchant_name],
  ['是否是会员工作', yes(task.is_membership_task)],
  ['是否是官方工作', yes(task.is_level_system_task)],
  ['是否是邀请任务', task.task_type === taskTypes.invitation && yes(task.do_you_want_to_invite_tasks)],
  ['工作等级', `${task.task_level}`],
  ['工作序号', task.is_level_system_task === 1 && `${task.novice_task_number}`],
  'gap',
  ['技能', skill(task)],
  ['是否三天内不能报名', yes(task.three_day_restriction)],
  ['是否只发给关注用户', yes(task.task_limited_audience)],
  ...sharedLinks(task),
  'gap',
  ['工作ID', task.task_number],
  ['工作类型', task.task_type_name],
  ['工作标题', task.task_title],
  ...announcement(task),
  ['创建时间', task.create_time.slice(0, 10)],
  ['工作简述', task.overview],
  ['是否需要用户反馈', yes(task.no_feedback_task, 0)],
  'settlement',
  ...distribution(task),
  ...handedOver(task, platform),
  'attachments',
  ['薪资类型', task.salary_type_name],
  [task.maximum_salary ? '最低薪资' : '固定薪资', task.minimum_wage],
  ['最高薪资', task.maximum_salary],
  ['薪资单位', `元/${task.salary_unit_name}`],
  ['录用人数', task.employed_num],
  'gap',
  ['工作开始日期', task.work_start_date],
  ['工作结束日期', task.work_end_date],
  ['报名开始日期', task.start_date],
  ['报名结束日期', task.end_date],
  'gap',
  ['是否需要报名审核', task.is_register_review === 0 ? '需要审核' : '不需要审核'],
  ['工作限定人群', task.task_limited_audience_name],
  ['发布方式', (publications[task.publication_type] ?? '') + releases(task, (time) => time.replaceAll('-', '.'))],
  ['工作总额', `¥${task.timing_task_total}`],
  'work',
  'feedback',
]

const matters = /^((工作|任务)(标题|总额)|最低薪资|固定薪资|最高薪资|薪资)$/

/** The lines that have something to say, for `DetailRows`. */
export const shownRows = (rows: Row[]) =>
  rows.flatMap(([label, text]) =>
    text || text === 0
      ? [
          {
            label,
            text: `${text}`,
            warns: label === '未通过原因',
            strong: matters.test(label),
            pale: text === '否' || text === '无',
          },
        ]
      : [],
  )
