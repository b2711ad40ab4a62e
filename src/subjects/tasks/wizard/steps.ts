export const steps = { type: 0, source: 1, content: 2, conditions: 3, publication: 4 } as const

/** What the user's way back does on a step: an earlier step, or a question before the page is left. */
export function backFrom(
  step: number,
  { isEdit, written, what = '工作' }: { isEdit: boolean; written: boolean; what?: string },
) {
  if (isEdit) return step === steps.publication ? steps.conditions : `确定退出${what}编辑吗？`
  if (step > steps.type) return step - 1
  return written ? 'sheet' : `确定退出${what}发布吗？`
}

const leadsHere = /\/(drafts|toBePublished(New)?|allTasks|recycleBin)$/

/**
 * How many pages close once a draft or a task published again is sent in: those that only led to the wizard go along, back
 * to the mission centre, or to the message that somebody came by. `paths` are the open pages, the wizard last.
 */
export function pagesToClose(paths: readonly string[]) {
  const stays = paths.slice(0, -1).findLastIndex((path) => !leadsHere.test(path))
  return paths.length - 1 - stays
}
