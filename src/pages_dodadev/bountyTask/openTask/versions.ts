/*
 * Gathers what differs between the two versions of the task page: texts, the page that follows,
 * and two functions that work out sections and attachment from a task. The current version takes
 * those functions from `sections`, the first version uses the two defined here. A page picks one
 * entry by its key and reads everything from it.
 */
import { taskTypes, type Task } from '@contract/tasks/tasks'
import { attachmentOf, sectionsOf } from './sections'

const firstSections = ({ task_type }: Task) =>
  ['任务要求', ...(task_type === taskTypes.announcement ? ['结算方式'] : []), '反馈要求', '工作时间'].map((text) => ({
    value: text,
    text,
  }))

/**
 * `Number` lets 0 and "0" count alike; undefined becomes NaN and gives no attachment.
 */
const firstAttachment = ({ task_type, do_users_need_to_create }: Task) =>
  task_type === taskTypes.promotion || (task_type === taskTypes.announcement && Number(do_users_need_to_create) === 0)
    ? '任务附件'
    : undefined

/** How the page on which talents read a task differs by the task's version. */
export const taskVersions = {
  current: {
    title: '工作详情',
    /** What the texts call it. */
    noun: '工作',
    work: '工作步骤',
    hint: '*报名之后才开始工作哦',
    tips: 'gzts',
    sections: sectionsOf,
    attachment: attachmentOf,
    next: 'myTasksDetailsnew' as const,
    talk: '联系专属HR',
    unreviewed: '*该工作无需报名审核',
  },
  first: {
    title: '任务详情',
    noun: '任务',
    work: '任务要求',
    hint: undefined,
    tips: 'rwts',
    sections: firstSections,
    attachment: firstAttachment,
    next: 'myTasksDetails' as const,
    talk: '在线沟通',
    unreviewed: '该任务无需报名审核',
  },
}
/**
 * Derived from the object, so a new version there extends this type too.
 */
export type TaskVersion = keyof typeof taskVersions
export type TaskWords = Pick<(typeof taskVersions)[TaskVersion], 'noun' | 'talk' | 'unreviewed'>
