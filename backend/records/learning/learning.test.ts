/*
 * Tests courses, help texts and articles through calls to one started backend that the tests
 * share. Likes and views stay from call to call, so figures are compared with ones read earlier in
 * the same test and the order of the calls matters. The titles and ids that are written out have
 * to be among the data the backend starts with.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { db } from '../../core/database'
import { people, startBackend } from '../../testing'

let backend: Awaited<ReturnType<typeof startBackend>>
// `void` keeps the backend from becoming the result of the hook, where Vitest looks for a function
// to clean up with.
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())
const { talent, partner } = people

/**
 * Leaving out `who` or passing undefined both mean the talent, so this helper can't ask as a
 * visitor.
 */
const courses = async (stage: string | number, classroom_types: 1 | 2, who: { id: string } | undefined = talent) =>
  (
    await backend.call(who, 'GET /userClass/learn/getCoursesList', {
      type: 16,
      stage,
      classroom_types,
      pageNo: 1,
      pageSize: 20,
    })
  ).result.records

test('courses are found by stage and classroom, and a like counts once for each user', async () => {
  const all = await courses('system', 1)
  const [first] = await courses(4, 1)
  expect(first!.title).toBe('海报排版的五个常见错误')
  // Both lists are asked for with 20 to a page, so this holds only while stage 1 has fewer than 20
  // courses.
  expect(all.length).toBeGreaterThan((await courses(1, 1)).length)
  // No course may appear in both classrooms.
  expect((await courses('system', 2)).every(({ id }) => all.every((course) => course.id !== id))).toBe(true)

  const { id, number_likes: before } = first!
  const like = (who: { id: string }) => backend.call(who, 'POST /userClass/learn/isLikeClick', { id })
  // Gives the count and the reader's own mark as a pair; without `who` the call comes from a
  // visitor.
  const read = async (who?: { id: string }) => {
    const course = (await backend.call(who, 'GET /userClass/learn/coursesInfo', { id })).result!
    return [course.number_likes, course.is_like_click]
  }
  // Starting from 10, the talent's like makes 11, and only the talent sees it marked as their own.
  // The partner's like makes 12 and the talent's second click takes one away, which leaves 11 with
  // the talent's mark at 0.
  expect((await like(talent)).result).toBe('点赞成功')
  expect(await read(talent)).toEqual([before + 1, 1])
  expect(await read(partner)).toEqual([before + 1, 0])
  expect(await read()).toEqual([before + 1, 0])
  await like(partner)
  expect((await like(talent)).result).toBe('已取消点赞')
  expect(await read(talent)).toEqual([before + 1, 0])
  // The same unknown id gives null when read and a failure when liked.
  expect((await backend.call(talent, 'GET /userClass/learn/coursesInfo', { id: '1' })).result).toBe(null)
  expect((await backend.call(talent, 'POST /userClass/learn/isLikeClick', { id: '1' })).success).toBe(false)
})

// The first value of each pair only fills the name of the test; the id does the work.
test.each([
  ['a contact code', '1987076502525411330'],
  ['inviting users', '1987076502525411331'],
  ['tenfold commissions', '1987076502525411332'],
  ['the indicators of a month', '1987076502525411333'],
])('the help about %s is there to read', async (_about, id) => {
  expect((await backend.call(talent, 'GET /userClass/learn/coursesInfo', { id })).result?.article_content).toBeTruthy()
})

// Each call sends a different user_openid, yet the likes follow the user who makes the call.
test('the likes and views of an article are those of its readers, whatever id they send', async () => {
  const { records } = (
    await backend.call(talent, 'GET /wxmini/article/public/getArticleList', {
      article_type: 1,
      pageNo: 1,
      pageSize: 10,
    })
  ).result
  const { id } = records[0]!
  const read = async (who: { id: string }, user_openid = '') =>
    (await backend.call(who, 'POST /wxmini/article/public/getInformationById', { id, user_openid })).result
  const like = (user_openid: string) =>
    backend.call(talent, 'POST /wxmini/article/public/isLikeClick', { id, user_openid })

  // This first read already counts the talent as a reader, so their later reads leave
  // browsing_count alone, while the partner's first one raises it by 1.
  const { like_count, browsing_count } = await read(talent)
  await like('one')
  expect(await read(talent, 'two')).toMatchObject({ like_count: like_count + 1, is_like: true, browsing_count })
  expect(await read(partner, 'one')).toMatchObject({ is_like: false, browsing_count: browsing_count + 1 })
  // A second like by the talent takes the first one back although the id sent with it is new.
  await like('another')
  expect(await read(talent)).toMatchObject({ like_count, is_like: false })

  // The lookup goes by third_party_code, so the partner is given one directly in the database.
  db.run("UPDATE users SET third_party_code = 'open' WHERE id = ?", partner.id)
  const sharer = (open_id: string) => backend.call(undefined, 'GET /wxmini/user/public/getUserInfo', { open_id })
  expect((await sharer('open')).result.nickname).toBe(partner.realname)
  expect((await sharer('')).success).toBe(false)
})
