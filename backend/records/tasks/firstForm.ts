/*
 * Translates between the flat fields of the first wizard and the columns in which tasks are
 * stored. On the way in, `readFirstForm` settles the material, builds the requirement objects,
 * runs the checks of the first version and lets `budgeted` add the money. On the way out,
 * `firstVersionFields` unpacks the stored JSON into the flat fields again. The platform is stored
 * by its text, so both directions go through the same dictionary.
 */
import { firstOf } from '../../../contract/tasks/checks'
import { firstVersionChecks } from '../../../contract/tasks/firstChecks'
import { firstVersionSteps, type FirstTaskForm, type FirstVersionFields } from '../../../contract/tasks/firstVersion'
import type {
  AnnouncementRequirements,
  DistributionRequirements,
  PromotionRequirements,
} from '../../../contract/tasks/steps'
import { taskTypes } from '../../../contract/tasks/tasks'
import type { Caller } from '../../core/caller'
import { today } from '../../core/clock'
import { text, whole } from '../../core/read'
import { refuse } from '../../core/refuse'
import { freeCombinations } from '../materials/combinations'
import { productName } from '../materials/groups'
import { dictText, entriesOf, hasEntry } from '../system/dictionaries'
import { budgeted, settingsOf } from './form'
import { asTexts } from './requirements'
import type { StoredTask } from './tasks'

/**
 * Tasks of the first version are sent with fields of their own and stored like all others, so that whatever goes on
 * with a task needs to know one form only.
 */

type Sent = { readonly [Field in keyof FirstTaskForm]?: unknown }

const platforms = 'dict_rwb_distribution_platform_id'

/** What the first wizard doesn't ask for is as if nobody had chosen it. */
const asked = (sent: Sent) =>
  settingsOf({
    task_type: sent.task_type,
    task_title: sent.task_title,
    overview: sent.overview,
    upload_id: sent.upload_id,
    is_register_review: sent.is_register_review,
    employed_num: sent.employed_num,
    task_difficulty: sent.task_difficulty,
    // What published work earns is no range.
    salary_type: whole(sent.task_type) === taskTypes.announcement ? 0 : sent.salary_type,
    minimum_wage: sent.minimum_wage,
    maximum_salary: sent.maximum_salary,
    start_date: sent.start_date,
    end_date: sent.end_date,
    work_start_date: sent.work_start_date,
    work_end_date: sent.work_end_date,
    task_limited_audience: sent.task_limited_audience,
    settlement_amount_json: sent.settlement_amount_json,
    is_membership_task: 0,
  })

/**
 * A promotion, or an announcement whose work the merchant supplies, names a material; otherwise
 * the id is dropped, even if one was sent. An empty id skips the lookup and gives an empty name,
 * which leaves a missing material to the later checks. An id that `productName` doesn't find for
 * this merchant is refused right here.
 */
function materialOf(merchant: string, sent: Sent) {
  const type = whole(sent.task_type)
  const ownWork = type === taskTypes.announcement && whole(sent.do_users_need_to_create) === 1 ? 1 : 0
  const id =
    type === taskTypes.promotion || (type === taskTypes.announcement && !ownWork) ? text(sent.material_library_id) : ''
  const name = id && (productName(merchant, id) ?? refuse('请选择需要推荐分享的商品！'))
  return { material_library_id: id, material_product_name: name, do_users_need_to_create: ownWork }
}

/** The same facts as the steps of the current wizard hold them. */
function requirementsOf(sent: Sent, material: ReturnType<typeof materialOf>) {
  const type = whole(sent.task_type)
  const goods = {
    commodity: material.material_product_name,
    commodity_id: material.material_library_id,
    commodity_index: '',
  } as const
  const promotion: PromotionRequirements = {
    ...goods,
    attachments: text(sent.material_attachment_url),
    thumbUrl: '',
    fileSuffix: '',
  }
  const announcement: AnnouncementRequirements = {
    ...goods,
    manufacture: material.do_users_need_to_create ? '用户自己制作' : '商家提供作品',
    manufacture_index: material.do_users_need_to_create ? 1 : 0,
    product_link: '',
  }
  // An id that the dictionary lacks, such as "99" in the tests, gives an empty `platform` and a
  // `platform_index` of -1. Ids are compared as text, so 1 and "1" match.
  const distribution: DistributionRequirements = {
    platform: hasEntry(platforms, sent.distribution_platform_id)
      ? dictText(platforms, sent.distribution_platform_id)
      : '',
    platform_index: entriesOf(platforms).findIndex(({ value }) => `${value}` === text(sent.distribution_platform_id)),
    store_name: text(sent.store_name),
    distribution_goods: text(sent.distribution_goods),
    product_link: text(sent.product_link),
  }
  // Spreading `false` adds nothing, so the result holds the steps and at most the one content that
  // belongs to the type.
  return {
    feedback_requirements_content: firstVersionSteps(type),
    ...(type === taskTypes.promotion && { promotion_requirements_content: promotion }),
    ...(type === taskTypes.announcement && { announcement_requires_conrtent: announcement }),
    ...(type === taskTypes.distribution && { distribution_platform_content: distribution }),
  }
}

/** As `readForm`, for the first wizard. */
export function readFirstForm(caller: Caller, sent: Sent, taskId = '') {
  // Comes first because it may refuse: foreign material is reported before any problem that the
  // checks would find.
  const material = materialOf(caller.id, sent)
  const task = {
    ...asked(sent),
    ...material,
    task_requirements: text(sent.task_requirements),
    feedback_requirements: text(sent.feedback_requirements),
  }
  const requirements = requirementsOf(sent, material)
  // The checks see some fields closer to what was sent than the task does. `settingsOf` trims a
  // title of three spaces to nothing and raises -3 people to 0, which would hide what was typed.
  // An unanswered `do_users_need_to_create` goes in as undefined, as the settled 0 would look like
  // an answer. The platform goes in by its text, so that an unknown id counts as none.
  const checks = firstVersionChecks(
    {
      ...task,
      task_title: text(sent.task_title),
      do_users_need_to_create: text(sent.do_users_need_to_create) === '' ? undefined : task.do_users_need_to_create,
      employed_num: Number(text(sent.employed_num) || 0),
      material_attachment_url: text(sent.material_attachment_url),
      distribution_platform_id: requirements.distribution_platform_content?.platform,
      store_name: text(sent.store_name),
      distribution_goods: text(sent.distribution_goods),
      product_link: text(sent.product_link),
    },
    { today: today(), freeCombinations: freeCombinations(material.material_library_id, task.platform, taskId) },
  )
  const problem = firstOf(checks)
  // What is stored comes from `task`, with its settled values, and not from the looser ones given
  // to the checks.
  return problem ? refuse(problem) : budgeted({ ...task, ...asTexts(requirements) })
}

/**
 * A column is empty where the task is of another type; it then reads as an object without fields,
 * hence `Partial` and the fallbacks of the caller.
 */
const parsed = <Details>(json: string) => JSON.parse(json || '{}') as Partial<Details>

/** The fields under which a task of the first version is read. */
export function firstVersionFields(task: StoredTask): FirstVersionFields {
  // `platform` is taken out by itself because it is a text from which the id has to be found
  // again. If no entry bears that text any more, the id is empty while the name still shows.
  const { platform = '', ...sold } = parsed<DistributionRequirements>(task.distribution_platform_content)
  return {
    task_requirements: task.task_requirements,
    feedback_requirements: task.feedback_requirements,
    material_attachment_url: parsed<PromotionRequirements>(task.promotion_requirements_content).attachments ?? '',
    distribution_platform_id: `${entriesOf(platforms).find((entry) => entry.text === platform)?.value ?? ''}`,
    distribution_platform_name: platform,
    store_name: sold.store_name ?? '',
    distribution_goods: sold.distribution_goods ?? '',
    product_link: sold.product_link ?? '',
  }
}
