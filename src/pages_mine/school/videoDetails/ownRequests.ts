import { timeout } from '@/common/service/http'
import { $config, $tool } from '@/services'
import type { ApiResponse } from '@contract/envelope'
import type { Course } from '@contract/learning/courses'

/** Rejects without a reason where there is no answer, as the app's client does. */
const ask = <Result>(path: string, fields?: object): Promise<ApiResponse<Result>> =>
  fetch(`${$config.apiUrl}/userClass/learn/${path}`, {
    signal: AbortSignal.timeout(timeout),
    headers: { ...$tool.getSign(), ...(fields && { 'Content-Type': 'application/json' }) },
    ...(fields && { method: 'POST', body: JSON.stringify(fields) }),
  })
    .then((answer) => answer.json())
    .catch(() => Promise.reject())

/** The page of the video is a program by itself, without the app's client: it signs what it sends and shows no notices. */
export const ownRequests = {
  read: (id: string) => ask<Course | null>(`coursesInfo?id=${encodeURIComponent(id)}`),
  like: (id: string) => ask<string>('isLikeClick', { id }),
}
