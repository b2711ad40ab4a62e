import { signInAgain } from '@/common/service/authApi'
import { endAfter, isForAnother, noAnswer, timeout } from '@/common/service/http'
import { sameSession } from '@/common/service/session'
import { $config, $tool } from '@/services'
import type { ApiResponse } from '@contract/envelope'
import type { Course } from '@contract/learning/courses'

/** Rejects without a reason where there is no answer, as the app's client does. */
function ask<Result>(path: string, fields?: object): Promise<ApiResponse<Result>> {
  if (isForAnother()) return Promise.reject()
  const isCurrent = sameSession()
  return fetch(`${$config.apiUrl}/userClass/learn/${path}`, {
    signal: endAfter(timeout),
    headers: { ...$tool.getSign(), ...(fields && { 'Content-Type': 'application/json' }) },
    ...(fields && { method: 'POST', body: JSON.stringify(fields) }),
  })
    .then((answer) => {
      if (answer.status === 401 && isCurrent()) signInAgain()
      return answer.json()
    })
    .catch(noAnswer)
}

/**
 * The page of the video is a program by itself, without the app's client: it signs what it sends and shows no notices.
 * Only whoever likes a course without a session is led to sign in.
 */
export const ownRequests = {
  read: (id: string) => ask<Course | null>(`coursesInfo?id=${encodeURIComponent(id)}`),
  like: (id: string) => ask<string>('isLikeClick', { id }),
}
