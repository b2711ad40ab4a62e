/*
 * Holds, for each kind of requirement, how its page begins and what stops it from being saved. An
 * edit carries only its own part of the task: begin cuts that part out or makes an empty one,
 * problem judges it, and changesOf adds the fields that the task itself keeps about it.
 */
import type { Requirement } from '@/subjects/tasks/wizard/requirements'
import type {
  AnnouncementRequirements,
  DistributionRequirements,
  FeedbackStep,
  PromotionRequirements,
} from '@contract/tasks/steps'
import type { TaskForm } from '@contract/tasks/tasks'

/** A requirement, by the title of the page. It is edited as the part of the task that it is. */
interface Block {
  /** What the page begins with. */
  begin(task: TaskForm): TaskForm
  /**
   * The text to show, or something falsy when the edit is complete.
   */
  problem(edited: TaskForm): string | false | undefined
}

/**
 * A function, so that each new step is an object of its own and typing in one can't change
 * another.
 */
export const newStep = (): FeedbackStep => ({
  content: '',
  src: '',
  inputStatus: true,
  feedbackType: 0,
  examineSelect: 0,
  examineStatus: 0,
})
/**
 * Undefined and an empty list both become one blank step, so the page has something to fill in.
 */
const orNew = (steps: FeedbackStep[] = []) => (steps.length ? steps : [newStep()])
/**
 * An empty list passes, because some() finds nothing in it; one blank step among filled ones is
 * enough to fail.
 */
const stepsProblem = (steps: FeedbackStep[] = []) => steps.some(({ content }) => !content.trim()) && '步骤需求不能为空'

/** Talents can do nothing with a link of blanks. */
const firstMissing = (asked: [given: unknown, text: string][]) => asked.find(([given]) => !`${given ?? ''}`.trim())?.[1]

export const blocks: Record<Requirement, Block> = {
  工作步骤: {
    begin: (task) => ({ task_requirements_content: orNew(task.task_requirements_content) }),
    problem: (edited) => stepsProblem(edited.task_requirements_content),
  },
  反馈要求: {
    begin: (task) => ({ feedback_requirements_content: orNew(task.feedback_requirements_content) }),
    problem: (edited) => stepsProblem(edited.feedback_requirements_content),
  },
  推广要求: {
    begin: (task) => ({
      promotion_requirements_content: task.promotion_requirements_content ?? ({} as PromotionRequirements),
    }),
    problem({ promotion_requirements_content: promotion }) {
      // The order is the order of complaints: missing goods are named before missing material.
      return firstMissing([
        [promotion?.commodity_id, '请选择分享的商品'],
        [promotion?.attachments, '工作素材不能为空!'],
      ])
    },
  },
  分销要求: {
    begin: (task) => ({
      distribution_platform_content: task.distribution_platform_content ?? ({} as DistributionRequirements),
    }),
    problem({ distribution_platform_content: distribution }) {
      return firstMissing([
        [distribution?.platform, '请选择分销平台'],
        [distribution?.store_name, '请输入店铺名称'],
        [distribution?.distribution_goods, '请输入商品名称'],
        [distribution?.product_link, '请输入链接或口令'],
      ])
    },
  },
  官宣要求: {
    begin: (task) => ({
      announcement_requires_conrtent: task.announcement_requires_conrtent ?? ({} as AnnouncementRequirements),
    }),
    problem({ announcement_requires_conrtent: announcement }) {
      const way = announcement?.manufacture_index
      // Index 0 is an answer, since only null and undefined turn into an empty text. Index 1 puts
      // true in the place of the goods, which then counts as given; with 0 or 2 the commodity_id
      // itself is judged.
      return firstMissing([
        [way, '请选择是否需要用户自己制作作品'],
        [way === 1 || announcement?.commodity_id, '请选择分享的商品'],
        [announcement?.product_link, '请输入链接或口令'],
      ])
    },
  },
}

/** What the edit changes in the task: the material is named there as well. */
export function changesOf(edited: TaskForm): TaskForm {
  const { promotion_requirements_content: promotion, announcement_requires_conrtent: announcement } = edited
  if (promotion) return { ...edited, material_library_id: promotion.commodity_id }
  if (!announcement) return edited
  const { commodity_id, manufacture_index } = announcement
  // Where no goods were chosen, as index 1 allows, material_library_id is still set, to undefined.
  return { ...edited, material_library_id: commodity_id, do_users_need_to_create: manufacture_index }
}
