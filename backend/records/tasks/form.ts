import { isPromotion } from '../../../contract/goods/promotion'
import { roles } from '../../../contract/people/roles'
import { paysForInteractionsOnly, paysRange, pricedInteractions, taskBudget } from '../../../contract/tasks/budget'
import { conditionsChecks, contentChecks, firstOf } from '../../../contract/tasks/checks'
import { taskTypes, type TaskForm, type TaskSettings } from '../../../contract/tasks/tasks'
import type { Caller } from '../../core/caller'
import { centsOf, yuan } from '../../core/cents'
import { isDay, today } from '../../core/clock'
import { fields, list, text, whole } from '../../core/read'
import { refuse } from '../../core/refuse'
import { isMember } from '../merchants/merchants'
import { hasEntry } from '../system/dictionaries'
import { freeCombinations } from '../materials/combinations'
import { productName } from '../materials/groups'
import { asTexts, requirementsOf } from './requirements'

type Sent = { readonly [Field in keyof TaskForm]?: unknown }

const flag = (sent: unknown): 0 | 1 => (whole(sent) === 1 ? 1 : 0)
const amount = (sent: unknown) => (text(sent).trim() ? yuan(centsOf(sent)) : '')

function day(sent: unknown) {
  const date = text(sent).slice(0, 10)
  return isDay(date) ? date : ''
}

const mostLinks = 10

/** In cents. */
const highestTotal = 100_000_000_00

const isKind = (type: number) => hasEntry('dict_jfrw_task_type', type)

function linksOf(sent: unknown) {
  let links: unknown
  try {
    links = JSON.parse(text(sent) || '[]')
  } catch {
    return ''
  }
  const written = list(links).flatMap((link) => {
    const src = text(fields(link).src).trim()
    return src ? { src } : []
  })
  return written.length ? JSON.stringify(written.slice(0, mostLinks)) : ''
}

/** Choices that only one kind of work offers fall back to none elsewhere, whatever an earlier choice has left. */
function choicesOf(sent: Sent) {
  const type = whole(sent.task_type)
  const official = flag(sent.is_level_system_task)
  return {
    task_type: type,
    is_level_system_task: official,
    novice_task_number: official ? whole(sent.novice_task_number) : 0,
    do_you_want_to_invite_tasks:
      type === taskTypes.invitation && !official ? flag(sent.do_you_want_to_invite_tasks) : 0,
    share_wexin: type === taskTypes.distribution ? flag(sent.share_wexin) : 0,
    platform: type === taskTypes.announcement ? whole(sent.platform) : 0,
  }
}

/** Only the amounts that somebody can earn: another way to pay may have been chosen after one was typed. */
function payOf(sent: Sent, choices: ReturnType<typeof choicesOf>) {
  const terms = { ...choices, salary_type: flag(sent.salary_type) }
  return {
    salary_type: terms.salary_type,
    minimum_wage: paysForInteractionsOnly(terms) ? yuan(0) : amount(sent.minimum_wage),
    maximum_salary: paysRange(terms) ? amount(sent.maximum_salary) : '',
  }
}

/** All that merchants decide, but for the material and the publication. */
type Settings = Omit<TaskSettings, keyof ReturnType<typeof materialOf> | 'publication_type' | 'publication_json'>

export function settingsOf(sent: Sent): Settings {
  const level = whole(sent.task_level)
  const choices = choicesOf(sent)
  return {
    ...choices,
    ...payOf(sent, choices),
    task_title: text(sent.task_title).trim(),
    overview: text(sent.overview),
    professional_requirements: text(sent.professional_requirements),
    no_feedback_task: flag(sent.no_feedback_task),
    upload_id: text(sent.upload_id),
    is_register_review: flag(sent.is_register_review),
    employed_num: Math.max(whole(sent.employed_num), 0),
    // Only the platform lets its goods be promoted.
    task_classification: isPromotion(text(sent.task_classification)) ? '' : text(sent.task_classification),
    job_type: text(sent.job_type),
    task_difficulty: text(sent.task_difficulty),
    task_level: level,
    task_skill_level: Math.max(whole(sent.task_skill_level), level),
    brand_id: text(sent.brand_id),
    estimated_time: Math.min(Math.max(whole(sent.estimated_time), 0), 60),
    expected_time_unit: ['分', '时', '天'].find((unit) => unit === sent.expected_time_unit) ?? '天',
    start_date: day(sent.start_date),
    end_date: day(sent.end_date),
    work_start_date: day(sent.work_start_date),
    work_end_date: day(sent.work_end_date),
    is_multiple_settlement: flag(sent.is_multiple_settlement),
    three_day_restriction: flag(sent.three_day_restriction),
    task_limited_audience: flag(sent.task_limited_audience),
    is_membership_task: whole(sent.is_membership_task, 1) === 0 ? 0 : 1,
    share_link: linksOf(sent.share_link),
    settlement_amount_json: text(sent.settlement_amount_json),
  }
}

/** The material that the work is about, named by the requirement that asks for it. */
function materialOf(merchant: string, { promotion_requirements_content, announcement_requires_conrtent }: TaskForm) {
  const announcement = announcement_requires_conrtent
  const way = announcement?.manufacture_index ?? 0
  const id = promotion_requirements_content?.commodity_id ?? announcement?.commodity_id ?? ''
  // Goods of the shop aren't the merchant's own material.
  const name = way === 2 ? announcement!.commodity : id && (productName(merchant, id) ?? refuse('请选择分享的商品'))
  return { material_library_id: id, material_product_name: name, do_users_need_to_create: way }
}

/** Only the requirements that this kind of work has. */
function requirementsFor({ task_type, share_wexin }: Settings, sent: Sent) {
  const all = requirementsOf(sent)
  const { promotion, announcement, distribution } = taskTypes
  if (task_type !== promotion) delete all.promotion_requirements_content
  if (task_type !== announcement) delete all.announcement_requires_conrtent
  if (task_type !== distribution || share_wexin) delete all.distribution_platform_content
  return all
}

function needRights({ roles: held }: Caller, { is_level_system_task }: Settings) {
  if (is_level_system_task && !held.includes(roles.officialWork)) refuse('您没有发布官方工作的权限。')
}

/**
 * The columns of a task from what the wizard has sent. Whatever the wizard would not let through is refused here
 * too, with the same text. `taskId` is the task that is submitted again.
 */
export function readForm(caller: Caller, sent: Sent, taskId = '') {
  const settings = settingsOf(sent)
  if (!isKind(settings.task_type)) refuse('请选择工作类型！')
  needRights(caller, settings)
  const requirements = requirementsFor(settings, sent)
  const material = materialOf(caller.id, requirements)
  // The page's list writes how many combinations are free behind each name.
  const goods = requirements.promotion_requirements_content ?? requirements.announcement_requires_conrtent
  if (goods) goods.commodity = material.material_product_name
  const task = { ...settings, ...material }
  const problem =
    firstOf(contentChecks({ ...task, ...requirements })) ??
    firstOf(
      conditionsChecks(task, {
        today: today(),
        isMember: isMember(caller.id),
        freeCombinations: freeCombinations(task.material_library_id, task.platform, taskId),
      }),
    )
  if (problem) refuse(problem)
  return budgeted({ ...task, ...asTexts(requirements) })
}

/** With the money that it takes. */
export function budgeted<Form extends Settings>(task: Form) {
  if (!isKind(task.task_type)) refuse('请选择工作类型！')
  const total = taskBudget(task)
  if (total > highestTotal) refuse('预计薪资太高，请检查金额和人数。')
  return { ...task, settlement_amount_json: JSON.stringify(pricedInteractions(task)), total }
}
