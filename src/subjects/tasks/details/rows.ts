/*
 * Turns a task into ordered lines, one list for merchants and one for staff. Builders put false,
 * undefined or an empty text into a row that doesn't apply, or return an empty array to be spread.
 * `shownRows` takes rows without the markers between them, drops those without a text, and adds
 * labels and looks to the rest. Times and settlement rules become labelled texts directly, without
 * passing through it.
 */
import { $cal } from '@/common/util/money'
import { moment } from '@/common/util/moment'
import { interactionNames, paysByInteractions, paysForInteractionsOnly } from '@contract/tasks/budget'
import { needsLinks } from '@contract/tasks/checks'
import { isFirstVersion } from '@contract/tasks/firstVersion'
import {
  publicationTypes,
  salaryTypes,
  taskStates,
  taskTypes,
  type PublicationType,
  type SettlementItem,
  type Task,
} from '@contract/tasks/tasks'
import type { AnnouncementRequirements, DistributionRequirements, PromotionRequirements } from '@contract/tasks/steps'
import { detailsToRead, stepsToRead } from '../stepText'
import { labels, type RowId } from './labels'

/** What is told of a task on one line. Without a text the line is left out; `label` calls it something else. */
export type Row = [id: RowId, text: string | number | false | undefined, label?: string]

/** What stands between the lines: a gap, or a part that takes more than a line. */
export type Line = Row | 'gap' | 'settlement' | 'work' | 'feedback' | 'attachments'
/**
 * Markers are plain strings and rows are arrays, so the type alone tells them apart.
 */
export const isRow = (line: Line): line is Row => typeof line !== 'string'

/**
 * `shownRows` compares texts with these two to show them pale, so a builder that spells the words
 * differently loses that.
 */
const [no, none] = ['否', '无']
/**
 * Flags are compared as numbers, so '1' and 1 count alike. `when` is the value that means yes:
 * `no_feedback_task` is asked with 0, so 0 reads 是 and 1 reads 否.
 */
const yes = (flag: unknown, when = 1) => (Number(flag) === when ? '是' : no)
const date = (text: string) => (text ? moment(text).format('YYYY年MM月DD日') : '')

/**
 * A task without a skill says so instead of giving an empty text, which would drop the line.
 */
const skill = ({ task_skill_type, task_skill_name, task_skill_level }: Task) =>
  task_skill_type ? `${task_skill_name} ${task_skill_level}级` : none

/**
 * An announcement shows its recommended material only while users needn't create their own. For
 * other types the one row holds false unless the task is a promotion, and is dropped later.
 */
const announcement = ({ task_type, do_users_need_to_create, material_product_name }: Task): Row[] =>
  task_type === taskTypes.announcement
    ? [
        ['ownWords', yes(do_users_need_to_create)],
        ['recommended', !do_users_need_to_create && material_product_name],
      ]
    : [['material', task_type === taskTypes.promotion && material_product_name]]

/**
 * With `share_wexin` at 1 there are no shop rows even for a distribution task, so
 * `distributionRows` is empty then too.
 */
function distribution({ task_type, share_wexin, distribution_platform_content }: Task): Row[] {
  if (task_type !== taskTypes.distribution || share_wexin === 1) return []
  const { platform, store_name, distribution_goods, product_link } =
    detailsToRead<DistributionRequirements>(distribution_platform_content)
  return [
    ['shop', platform],
    ['shopName', store_name],
    ['sold', distribution_goods],
    ['soldAt', product_link],
  ]
}

/** When talents can apply, and when they work. */
export const timeRows = ({ start_date, end_date, work_start_date, work_end_date }: Task) => [
  { label: '报名时间', text: `${start_date} 至 ${end_date}` },
  { label: '工作时间', text: `${work_start_date} 至 ${work_end_date}` },
]

/**
 * Looked up by a position that starts at 0: 0 gives 一 and 9 gives 十. There is no numeral beyond
 * that, so it serves lists of up to ten.
 */
export const numerals = '一二三四五六七八九十'

/**
 * The most that one rule can pay: 0.5 yuan for each of 30 interactions gives 15.00.
 */
const mostOf = ({ unit_price, quantity }: SettlementItem) => Number($cal.accMul(unit_price, quantity)).toFixed(2)

/** How published work is paid: at once, where it is, and for what people do with it. */
export const settlementRows = (task: Task) => [
  ...(paysForInteractionsOnly(task) ? [] : [{ label: '发布结算金额', text: `发布即得${task.minimum_wage}元` }]),
  ...task.settlement_rules.map((rule) => {
    // A rule whose kind has no name here keeps its row, with an empty text.
    const name = interactionNames[rule.settlement_rules]
    const text = name ? `一个${name}${rule.unit_price}元，最多可获得${mostOf(rule)}元` : ''
    return { label: rule.settlement_rule_name, text }
  }),
]

/**
 * Each time starts with a line break, so the first one also stands below the name of the
 * publication type. `form` rewrites a time for display: the staff's list turns 2024-05-01 into
 * 2024.05.01.
 */
const releases = (task: Task, form: (time: string) => string = (time) => time) =>
  task.publication_type === publicationTypes.scheduled
    ? task.release_time_list.map(({ release_time }) => `\n${form(release_time)}`).join('')
    : ''

/** What a merchant reads of a task that isn't running. */
export const merchantRows = (task: Task): Line[] => [
  ['refusal', task.task_status === taskStates.rejected && task.review_remarks],
  ['title', task.task_title],
  ['number', task.task_number],
  ['type', task.task_type_name],
  ...announcement(task),
  ['created', task.create_time],
  ['applyFrom', task.start_date],
  ['applyUntil', task.end_date],
  'gap',
  ['member', yes(task.is_membership_task)],
  ['official', yes(task.is_level_system_task)],
  ['level', task.is_level_system_task === 1 && `${task.task_level}`],
  ['order', task.is_level_system_task === 1 && `${task.novice_task_number}`],
  ['skill', skill(task)],
  'gap',
  ['review', task.is_register_review === 1 ? '不需要审核' : '需要审核'],
  ['audience', task.task_limited_audience_name],
  ['threeDays', yes(task.three_day_restriction)],
  ['followers', yes(task.task_limited_audience)],
  ['feedback', yes(task.no_feedback_task, 0)],
  'gap',
  ...distribution(task),
  ['release', task.publication_type_name + releases(task)],
  ['pay', !paysByInteractions(task) && payOf(task)],
  ['seats', `${task.employed_num}人`],
  // Both don't fit into a phone's line.
  ['workTime', `${date(task.work_start_date)} -\n${date(task.work_end_date)}`],
  'settlement',
  'work',
  'feedback',
]

/**
 * A range from 10 to 20 reads ￥10~￥20, any other salary type just ￥10, each followed by the unit.
 * `merchantRows` stands above this constant but can use it, because it reads it only when called.
 */
const payOf = ({ salary_type, minimum_wage, maximum_salary, salary_unit_name }: Task) =>
  `￥${minimum_wage}${salary_type === salaryTypes.range ? `~￥${maximum_salary}` : ''} /${salary_unit_name}`

/**
 * Being a record over `PublicationType`, this needs a text for each type, or it doesn't compile.
 * The merchant's list shows the task's own `publication_type_name` instead.
 */
const publications: Record<PublicationType, string> = {
  [publicationTypes.byHand]: '手动发布',
  [publicationTypes.atOnce]: '审核通过后立即发布',
  [publicationTypes.scheduled]: '定时发布',
}

/** Everything besides the steps that talents will be given or asked for: nobody approves what they haven't seen. */
function handedOver(task: Task, platform: string): Row[] {
  // The platform passed to `auditRows` is therefore shown for announcements only.
  if (task.task_type !== taskTypes.announcement) return []
  const { manufacture, commodity, product_link } = detailsToRead<AnnouncementRequirements>(
    task.announcement_requires_conrtent,
  )
  return [
    ['platform', platform],
    ['ownWork', manufacture],
    ['announced', commodity],
    ['announcedAt', product_link],
  ]
}

/** The files that talents are given, as records hold them. */
export const attachmentsOf = (task: Task) =>
  isFirstVersion(task)
    ? task.material_attachment_url
    : detailsToRead<PromotionRequirements>(task.promotion_requirements_content).attachments

/**
 * All links share one row, each on a line of its own: two of them read 第一条：… and 第二条：…. Where the
 * task needs no links, `share_link` isn't read at all.
 */
const sharedLinks = (task: Task): Row[] => {
  if (!needsLinks(task)) return []
  const lines = stepsToRead(task.share_link).map(({ src }, at) => `第${numerals[at]}条：${src}`)
  return [['links', lines.join('\n')]]
}

/** What staff read before they decide on a task. */
export const auditRows = (task: Task, platform = ''): Line[] => [
  ['refusal', task.task_status === taskStates.rejected && task.review_remarks],
  ['merchant', task.merchant_name],
  ['member', yes(task.is_membership_task)],
  ['official', yes(task.is_level_system_task)],
  ['invitation', task.task_type === taskTypes.invitation && yes(task.do_you_want_to_invite_tasks)],
  ['level', `${task.task_level}`],
  ['order', task.is_level_system_task === 1 && `${task.novice_task_number}`],
  'gap',
  ['skill', skill(task)],
  ['threeDays', yes(task.three_day_restriction)],
  ['followers', yes(task.task_limited_audience)],
  ...sharedLinks(task),
  'gap',
  ['number', task.task_number],
  ['type', task.task_type_name],
  ['title', task.task_title],
  ...announcement(task),
  ['created', task.create_time.slice(0, 10)],
  ['summary', task.overview],
  ['feedback', yes(task.no_feedback_task, 0)],
  'settlement',
  ...distribution(task),
  ...handedOver(task, platform),
  'attachments',
  ['payType', task.salary_type_name],
  [task.maximum_salary ? 'leastPay' : 'fixedPay', task.minimum_wage],
  ['mostPay', task.maximum_salary],
  ['payUnit', `元/${task.salary_unit_name}`],
  ['seats', task.employed_num],
  'gap',
  ['workFrom', task.work_start_date],
  ['workUntil', task.work_end_date],
  ['applyFrom', task.start_date],
  ['applyUntil', task.end_date],
  'gap',
  ['review', task.is_register_review === 0 ? '需要审核' : '不需要审核'],
  ['audience', task.task_limited_audience_name],
  ['release', publications[task.publication_type] + releases(task, (time) => time.replaceAll('-', '.'))],
  ['total', `¥${task.timing_task_total}`],
  'work',
  'feedback',
]

/**
 * The rows that `shownRows` makes strong. `leastPay` and `fixedPay` are both here because
 * `auditRows` picks one of them, depending on whether there is a maximum salary.
 */
const matters: RowId[] = ['title', 'total', 'leastPay', 'fixedPay', 'mostPay', 'pay']

/** The lines that have something to say, for `DetailRows`. */
export const shownRows = (rows: Row[]) =>
  rows.flatMap(([id, text, label = labels[id]]) =>
    text || text === 0
      ? [
          {
            id,
            label,
            text: `${text}`,
            warns: id === 'refusal',
            strong: matters.includes(id),
            pale: text === no || text === none,
          },
        ]
      : [],
  )

/** Where talents sell, and what: everything but the platform is there to be copied. */
export const distributionRows = (task: Task) =>
  shownRows(distribution(task)).map((row) => ({ ...row, copied: row.id !== 'shop' }))
