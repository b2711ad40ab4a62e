/*
 * Asks for more than one user may have, and expects a refusal that leaves others alone. Some
 * requests go through `backend.call`, while large amounts are charged straight to the counters, so
 * that no large files have to be sent. The tests share one back end, so what one of them adds is
 * still there for the next.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { hashPassword, isPassword } from './core/passwords'
import { countToday } from './core/rates'
import { expectFile } from './records/files/files'
import { advanceClock, msOf, people, startBackend } from './testing'

/** What one user can add, take up or ask for has an end, or they fill the disk and keep all others waiting. */
let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

const address = {
  name: '小满',
  phone_number: '13912345678',
  address_province: '410000',
  address_city: '410100',
  address_area: '410105',
  details_address: '花园路1号',
}
const { talent, merchant } = people

test.each<[string, most: number, () => Promise<{ success: boolean; message?: string }>]>([
  ['addresses', 100, () => backend.call(talent, 'POST /application/add', { code: 'SHDZ', ...address })],
  ['albums', 50, () => backend.call(talent, 'POST /qel_project/public/addAlbum', { parent_id: '', urls: ['a.jpg'] })],
  [
    'bank cards',
    20,
    () =>
      backend.call(talent, 'POST /application/add', {
        code: 'YXKGL',
        branch_information: '郑州花园路支行',
        bank_card_number: '6225880000000019',
        bind_mobile_number: talent.phone,
        place_account_opening: '郑州',
      }),
  ],
  ['drafts', 100, () => backend.call(merchant, 'POST /task/drafts/save', { task_title: '草稿', task_type: 1 })],
])('nobody adds %s without end', async (_what, most, add) => {
  let added = 0
  let answer = await add()
  // Ends after `most` + 1 successes even if nothing is refused: with bank cards the 21st success
  // stops it, and the check below fails instead of the loop running on.
  while (answer.success && added <= most) [added, answer] = [added + 1, await add()]
  expect(answer.success).toBe(false)
  // A request refused at the first try for some other reason would leave 0 here and still pass the
  // check above.
  expect(added).toBeGreaterThan(most / 2)
  expect(added).toBeLessThanOrEqual(most)
})

test('whoever has filled the disk for a day adds nothing more, and still reads', async () => {
  const add = (who: { id: string }) => backend.call(who, 'POST /sys/file/uploadQiNiu', { fileName: 'a.jpg' } as never)
  countToday(talent.id, 100 * 1024 ** 2)
  expect((await add(talent)).message).toBe('今天提交的内容已达上限，请明天再试。')
  expect((await backend.call(talent, 'GET /user/getStaff')).success).toBe(true)
  expect((await add(merchant)).success).toBe(true)
  advanceClock(msOf('1d'))
  expect((await add(talent)).success).toBe(true)
})

test('files on their way take up the room of the day', () => {
  const day = 5 * 1024 ** 3
  // Leaves 1000 bytes of the day, so 2000 more are refused until `arrived` gives the room back.
  // The merchant's 2000 fit meanwhile, as the room is counted for each user.
  const arrived = expectFile(talent.id, day - 1000)
  expect(() => expectFile(talent.id, 2000)).toThrow('今天提交的内容已达上限')
  expectFile(merchant.id, 2000)()
  arrived()
  expectFile(talent.id, 2000)()
})

test('whoever tries passwords without end keeps nobody else waiting', async () => {
  const stored = await hashPassword('Morning-2026')
  const done: string[] = []
  const check = (who: string) => isPassword('Evening-2026', stored, who).then(() => done.push(who))
  // All twelve are asked for before the other one's check. In the order of asking, that one would
  // finish about 13th; it has to be among the first five.
  const many = Array.from({ length: 12 }, () => check('one'))
  await Promise.all([...many, check('another')])
  expect(done.indexOf('another')).toBeLessThan(5)
})
