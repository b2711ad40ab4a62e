import { useAnswer } from '@/common/use/useAnswer'
import { useSubmit } from '@/common/use/useSubmit'
import { $http, $Route } from '@/services'
import type { ApiResponse } from '@contract/envelope'
import type { Course } from '@contract/learning/courses'
import { setRefresh, toggled } from './likes'

interface Differences {
  /** How the course is read and liked, if not by the app's client. */
  requests?: {
    read: (id: string) => Promise<ApiResponse<Course | null>>
    like: (id: string) => Promise<ApiResponse<string>>
  }
  /** What the server says to a like. */
  tell: (text: string) => unknown
  /** After a like the page counts by itself and leaves word for the list, or else it reads the course again. */
  counts?: boolean
}

const byClient = {
  read: (id: string) => $http.get('/userClass/learn/coursesInfo', { id }),
  like: (id: string) => $http.post('/userClass/learn/isLikeClick', { id }),
}

/** The course that a page was opened with before this one: the record of a list, or what else has an id. */
export const courseOfRoute = () => $Route<'schoolDetails'>().query.item?.id ?? ''

/** One course, and the user's like of it. */
export function useCourse(id: string, { requests = byClient, tell, counts }: Differences) {
  const { result: course, status, load: read } = useAnswer(() => requests.read(id))
  let likesAtLoad: unknown
  function leaveWord() {
    if (!counts || !course.value) return
    likesAtLoad ??= course.value.number_likes
    setRefresh(id, likesAtLoad, course.value.number_likes)
  }
  async function load() {
    if (await read()) leaveWord()
  }
  void load()

  const isLiked = () => course.value?.is_like_click === 1
  /** The server turns it round, whichever way the user sees it. */
  async function like(_wanted: boolean) {
    const answer = await requests.like(id)
    if (!answer.success || !course.value) return
    tell(answer.result)
    if (!counts) return void (await load())
    course.value = toggled(course.value)
    leaveWord()
  }
  const { submit } = useSubmit(like, {
    recheck: async (wanted) => (await load(), isLiked() === wanted && 'done'),
  })

  return { course, status, load, toggleFollow: () => submit(!isLiked()) }
}
