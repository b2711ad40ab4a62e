import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { holdings } from '../../core/ledger'
import { promotions } from '../../seeds/promotions'
import { people, resetClock, setClock, startBackend } from '../../testing'

/** Whoever earns by goods, and has them sent back on the last day on which that is possible, is no richer. */

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterEach(resetClock)
afterAll(() => backend.stop())

const held = ({ id }: { id: string }) => {
  const { available, frozen } = holdings('wallet', id)
  return { available, frozen }
}

test('what a talent’s work has sold', async () => {
  const { talent } = people
  const sent = { taskId: promotions.copy, isDefaultResume: 1 }
  const work = (await backend.call(talent, 'GET /user/tasks/updateUserApplicationStatus', sent)).result!
  setClock('2026-12-31 23:00:00')
  for (const order of ['1', '2']) await backend.operate(`POST promotion/${work}/sale`, { order, amount: '10000.00' })
  setClock('2027-01-15 23:59:00')
  const { available, frozen } = held(talent)
  const refund = (order: string) => backend.operate(`POST promotion/${work}/refund`, { order })
  await refund('1')
  const commission = frozen - held(talent).frozen
  expect([commission, held(talent).available]).toEqual([1000_00, available])
  setClock('2027-01-16 00:00:00')
  expect(held(talent)).toEqual({ available: available + commission, frozen: frozen - 2 * commission })
  expect(await refund('2')).toHaveProperty('error')
})
