/*
 * Turns the audit type of an approval step, a number or numeric text, into a word and colours. The
 * getters share one table, and an unknown or missing type gives an empty word and grey.
 */
import { auditNodes, auditTypes, type AuditType } from '@contract/forms/descriptions'

interface Step {
  title?: string
  auditType?: number | string
}

const grey = '#999999'
const { submitted, returned, passed, ended, underWay, revoked } = auditTypes
const states: Record<AuditType, { word: string; color: string; marker?: string }> = {
  [submitted]: { word: '发起审批', color: grey },
  [returned]: { word: '已退回', color: 'var(--red)' },
  [passed]: { word: '通过', color: 'var(--green)' },
  [ended]: { word: '结束', color: 'var(--green)', marker: grey },
  [underWay]: { word: '审批中', color: 'var(--amber)' },
  [revoked]: { word: '已撤销', color: 'var(--red)' },
}
/**
 * A missing type is parsed as the text "undefined", which gives NaN and so finds no entry.
 */
const stateOf = ({ auditType }: Step) =>
  states[parseInt(`${auditType}`) as AuditType] as (typeof states)[AuditType] | undefined

/** What the approval has come to with this step. */
export function getStateStr(step: Step) {
  const state = stateOf(step)
  // Only a step under way can become '处理中'; the title alone changes nothing.
  return state === states[underWay] && step.title === auditNodes.withdrawn ? '处理中' : (state?.word ?? '')
}
export const getStateColor = (step: Step) => stateOf(step)?.color ?? grey
/** The colour of the marker's border. */
export const getItemStyle = (step: Step) => stateOf(step)?.marker ?? stateOf(step)?.color ?? grey
