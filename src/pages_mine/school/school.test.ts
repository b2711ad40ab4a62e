/*
 * Checks the helpers of the course pages and how a like is reported to the list through the stored
 * 'refreshSchool' entry. A course is flipped by toggled, and setRefresh compares its count with
 * the one at load and writes or removes the entry. The last test runs useCourse against fake
 * requests to show that this also happens once its page is gone.
 */
import { effectScope } from 'vue'
import { beforeEach, expect, it, vi } from 'vitest'
import { storage } from '@/platform/storage'
import type { ApiResponse } from '@contract/envelope'
import type { Course } from '@contract/learning/courses'
import { setRefresh, toggled } from './likes'
import { stripHeight } from './schoolDetails/pictureHeight'
import { useCourse } from './useCourse'
import { timeText } from './videoDetails/timeText'

// The stored entry outlives a test, so without this a hint from one case could satisfy the next.
beforeEach(() => storage.remove('refreshSchool'))

it.each([
  [0, '00:00'],
  [65.9, '01:05'],
  [3599, '59:59'],
  [3725, '1:02:05'],
])('%d seconds read %s', (seconds, text) => expect(timeText(seconds)).toBe(text))

// Below 1100 the height is the pixels divided by 1.8, so 1099 gives about 610.6, while 1100 and
// more give 1100 itself.
it('draws pictures as high as the tallest one, up to a limit', () => {
  expect([0, 900, 1099, 1100, 4000].map(stripHeight)).toEqual([0, 500, 1099 / 1.8, 1100, 1100])
})

it.each([
  [0, [1, -1]],
  [1, [-1, 1]],
])('leaves word of the change since the course was opened (liked: %d)', (is_like_click, types) => {
  let course = { is_like_click, number_likes: 10 }
  // Starting unliked at 10, the first tap gives 11 and type 1; the second returns to 10, where the
  // change is 0 and the entry is removed, hence undefined.
  const hints = types.map(() => {
    course = toggled(course)
    setRefresh('7', 10, course.number_likes)
    return storage.get('refreshSchool')
  })
  expect(hints).toEqual([{ id: '7', type: types[0] }, undefined])
  expect(course).toEqual({ is_like_click, number_likes: 10 })
})

it.each(['comes', 'is lost'])(
  'tells the list of a like whose answer %s after the user has gone back to it',
  async (fate) => {
    const answer = <Result>(result: Result) => ({ success: true, code: 200, message: '', result })
    const course = { is_like_click: 0, number_likes: 10 } as Course
    // Replaced once like is called, so that the test decides when the answer settles.
    let arrive = () => {}
    const requests = {
      read: async () => answer({ ...course }),
      like: () =>
        new Promise<ApiResponse<string>>((resolve, reject) => {
          // The course changes before any answer is given, so a later read returns 11 likes even
          // if the answer is lost.
          Object.assign(course, toggled(course))
          arrive = () => (fate === 'comes' ? resolve(answer('点赞成功')) : reject())
        }),
    }
    const page = effectScope()
    const { course: shown, toggleFollow } = page.run(() => useCourse('7', { requests, tell: () => {}, counts: true }))!
    // The first read has to fill the course before the tap, because like drops its answer while
    // there is no course.
    await vi.waitFor(() => expect(shown.value).toBeDefined())
    const liked = toggleFollow()
    // Stopping the scope before the answer settles stands for leaving the page; the entry must be
    // written all the same.
    page.stop()
    arrive()
    await liked
    expect(storage.get('refreshSchool')).toEqual({ id: '7', type: 1 })
  },
)
