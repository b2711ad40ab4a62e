/*
 * Turns a task's stage into what the merchant's list shows: a label with its colour, the word on
 * its button, and whether the task is waiting for the merchant. Stages come in as plain values,
 * and the lookups fall back to a general wording.
 */
import { isIn } from '@contract/states'
import { taskStages as stages, waitingStages, type TaskStage } from '@contract/tasks/tasks'
import type { StatusLook } from '../StatusTag.vue'

const looks: Record<TaskStage, StatusLook> = {
  [stages.audit]: { text: '平台审核中', color: '#f17a4d' },
  [stages.rejected]: { text: '未通过', color: '#ff3c3c' },
  [stages.unpublished]: { text: '待发布', color: '#e89c00' },
  [stages.applications]: { text: '报名审核', color: '#6f5bff' },
  [stages.submissions]: { text: '作品审核', color: '#2b8fff' },
  [stages.evaluations]: { text: '待评价', color: '#af8662' },
  [stages.running]: { text: '进行中', color: '#2fa800' },
  [stages.finished]: { text: '已结束', color: '#888' },
  [stages.announced]: { text: '未开始', color: '#e89c00' },
  [stages.cancelled]: { text: '已取消', color: '#888' },
}
/**
 * The record covers every typed stage; the fallback serves a value that arrives at run time
 * outside that type.
 */
export const lookOf = (stage: TaskStage): StatusLook => looks[stage] ?? { text: '其他', color: '#f17a4d' }

/**
 * Only these two stages have a wording of their own; the others read 查看.
 */
const actions: Partial<Record<TaskStage, string>> = { [stages.rejected]: '去修改', [stages.unpublished]: '去发布' }
export const actionOf = (stage: TaskStage) => actions[stage] ?? '查看'

/** Whether it goes on only when the merchant does something. */
export const waits = (stage: TaskStage) => isIn(waitingStages, stage) && stage !== stages.evaluations
