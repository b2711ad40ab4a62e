import { showToast } from '@/platform/overlay'
import type { ApiResponse, StatsResponse } from '@contract/envelope'

/** Of these the HTTP client tells by itself. */
const toldAlready = [401, 500, 503]

/** Shows why a server has refused. */
export function tellProblem(code: unknown, message?: string) {
  if (!toldAlready.includes(Number(code))) showToast({ title: message || '操作失败' })
}

/** The same for a whole answer, which it hands on. */
export function told<Answer extends Pick<ApiResponse, 'code' | 'message' | 'success'>>(answer: Answer) {
  if (!answer.success) tellProblem(answer.code, answer.message)
  return answer
}

/** Of the statistics back end nobody else tells anything: it is shown in its own words, or else in these. */
export async function toldStats<Data>(asked: Promise<StatsResponse<Data>>, otherwise: string) {
  const answer = await asked
  if (Number(answer.status) !== 0) showToast({ title: answer.codemsg || otherwise })
  return answer
}
