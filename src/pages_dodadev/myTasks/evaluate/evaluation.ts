import type { EvaluationItem } from '@contract/tasks/takes'

/** What talents judge merchants by, with the `type` that each is sent under. */
export const aspects = [
  { type: 3, name: '招聘信息匹配度' },
  { type: 4, name: '在线沟通效率' },
  { type: 5, name: '报名审核效率' },
  { type: 6, name: '结算效率' },
]

/** The average has one decimal, halves rounded up. */
export function evaluationOf(content: string, photos: string[], stars: number[]): EvaluationItem[] {
  const sum = stars.reduce((total, one) => total + one, 0)
  return [
    { type: 1, typeInfo: content },
    { type: 2, typeInfo: photos.join() },
    ...aspects.map(({ type }, at) => ({ type, typeInfo: stars[at]! })),
    { type: 0, typeInfo: Math.round((sum / aspects.length) * 10) / 10 },
  ]
}
