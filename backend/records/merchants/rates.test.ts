/*
 * Checks both rates of a merchant through the endpoints, before and after a poor evaluation and
 * before and after work has waited too long for its pay.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { playedWork } from '../../testing/playedWork'
import { people, startBackend } from '../../testing'
import { userByPhone } from '../people/users'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

const { merchant, partner, talent } = people
const { publish, submitted, finished } = playedWork(() => backend)

/** As talents see the merchant, and as merchants see themselves. */
async function rates({ id }: { id: string }) {
  const { result } = await backend.call(talent, 'GET /merchant/tasks/findMerchantInfo', { merchantId: id })
  const own = (await backend.call({ id }, 'POST /task/merchant/info', { id })).result
  // One side sends null and the other "0.00" when nobody has an opinion; both become 0 here.
  expect([own.positive_review_rate, own.settlement_rate].map(Number)).toEqual([
    result.positive_review_rate ?? 0,
    result.settlement_rate ?? 0,
  ])
  return [result.positive_review_rate, result.settlement_rate] as const
}

test('a merchant is rated by what talents say, and by whether their work is paid', async () => {
  expect(await rates(userByPhone('13800000044')!)).toEqual([null, null])
  const [good] = await rates(merchant)
  const taskId = await publish()
  const feedbackId = await finished(partner, taskId, '100')
  const poor = [3, 4, 5, 6].map((type) => ({ type, typeInfo: 1 }))
  await backend.call(partner, 'POST /user/tasks/saveEvaluateInfo', { taskId, feedbackId, evaluateList: poor })
  const [worse, settled] = await rates(merchant)
  expect(worse).toBeLessThan(good!)

  // Work handed in just now isn't counted yet, so the rate stays exactly the same.
  await submitted(talent, taskId)
  expect((await rates(merchant))[1]).toBe(settled)
  // Eight days exceed the seven that ratesOf grants a merchant. The unpaid work now enters the
  // average as 0 and pulls it down.
  await backend.operate('POST clock', { advance: '8d' })
  expect((await rates(merchant))[1]).toBeLessThan(settled!)
})
