/*
 * Turns a record's approval log into steps for display, putting whoever must decide now in front
 * while the approval is running. Each log entry becomes one step in the order of the log. Whether
 * the sheet is embedded decides how a step is worded and where the current one comes from.
 */
import { moment } from '@/common/util/moment'
import {
  approvalEnds,
  auditNodes,
  auditTypes,
  type ApprovalLogEntry,
  type TableInfo,
} from '@contract/forms/descriptions'
import type { ApprovalFlowStep } from '../UniSteps.vue'
import type { SheetDifferences } from './differences'
import type { Values } from './fieldValues'

const shortTime = (time: string) => moment(time).format('MM.DD HH:mm')

/**
 * Embedded, the remark gets a line of its own and the node that begins the approval shows as
 * submitted, whatever its own type. Otherwise name, result and remark share one line.
 */
function stepOf(entry: ApprovalLogEntry, { embedded }: SheetDifferences): ApprovalFlowStep {
  const { nodeName, userName, auditTypeStr, content, createTime, auditType, avatar } = entry
  return {
    title: nodeName,
    desc: embedded ? userName : `${userName}（${auditTypeStr}）${content}`,
    note: embedded ? content : '',
    time: shortTime(createTime),
    avatar,
    auditType: embedded && nodeName.includes(auditNodes.begins) ? auditTypes.submitted : auditType,
  }
}

/** Who has to decide now, if anybody, and below it what has happened. */
export function approvalSteps(
  { buActApply }: TableInfo,
  record: Values,
  log: ApprovalLogEntry[],
  differences: SheetDifferences,
  approver: unknown = buActApply?.currNodeUserName,
) {
  // The code may come as digits. A missing one becomes NaN, which equals neither end, so the
  // approval counts as running.
  const end = Number(record.is_end)
  const isOver = end === approvalEnds.passed || end === approvalEnds.voided
  const current: ApprovalFlowStep | undefined = differences.embedded
    ? buActApply && {
        title: buActApply.nodeName,
        desc: buActApply.currNodeUserName,
        time: '',
        avatar: buActApply.currNodeUserPhoto,
        auditType: auditTypes.underWay,
      }
    : { title: '审核人', desc: `${approver ? `${approver as string}` : ''}（审批中）`, time: '' }
  const steps = log.map((entry) => stepOf(entry, differences))
  // `active` is the index of the current step: 0 when it leads the list, -1 when there is none.
  return !isOver && current ? { options: [current, ...steps], active: 0 } : { options: steps, active: -1 }
}
