export const steps = { type: 0, source: 1, content: 2, conditions: 3, publication: 4 } as const

export const stepNames = ['选择工作类型', '选择模板', '工作内容填写', '基础信息', '发布方式']

/** What the user's way back does on a step: an earlier step, or a question before the page is left. */
export function backFrom(step: number, { isEdit, written }: { isEdit: boolean; written: boolean }) {
  if (isEdit) return step === steps.publication ? steps.conditions : '确定退出工作编辑吗？'
  if (step > steps.type) return step - 1
  return written ? 'sheet' : '确定退出工作发布吗？'
}
