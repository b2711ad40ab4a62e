/*
 * Plays through the passing of days on a running back end, to see when sample staff decide and
 * when they hold back. One helper files a complaint or report, the other moves the clock and lets
 * chosen people call in. The steps build on each other, because the clock is never set back in
 * between.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { disputeKinds, type DisputeKind } from '../../../contract/disputes/complaints'
import { db } from '../../core/database'
import { taskIds } from '../../seeds/tasks'
import { people, startBackend } from '../../testing'
import { findOrder, followUpOf } from '../disputes/workOrders'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

const { newcomer, talent, agent, senior } = people

test('sample staff decide by themselves after some days, unless somebody plays them', async () => {
  const file = async (who: { id: string }, task_id: string, delivery_type: DisputeKind) => {
    const said = { reason_for_complaint: '态度恶劣', picture: '', explain: '要求转账', type: 0, user_id: '' }
    const sent = { ...said, complaint_id: '', task_id, delivery_type }
    return (await backend.call(who, 'POST /complaints/saveComplaint', sent)).result.id
  }
  const pass = async (advance: string, ...there: { id: string }[]) => {
    await backend.operate('POST clock', { advance })
    for (const who of [...there, newcomer]) await backend.call(who, 'POST /mine/user/info')
  }
  const id = await file(newcomer, taskIds.note, disputeKinds.report)
  // Two steps of three days, not one of six: the report gets older than the five days it may wait,
  // while agent and senior are never away that long.
  for (const days of ['3d', '3d']) await pass(days, agent, senior)
  expect(findOrder(id)!.end_time).toBeNull()
  await pass('6d')
  expect(findOrder(id)!.end_time).not.toBeNull()

  // What an agent has proposed about a complaint is agreed to.
  const complaint = await file(talent, taskIds.unboxing, disputeKinds.complaint)
  const fine = { target_punishment: '1', punishment_type: '40', penalty_value: '20', violation_type: '态度恶劣' }
  await backend.call(agent, 'POST /customer/service/report/result', {
    task_complaint_form_id: complaint,
    customer_service_attributes: '0',
    customer_service_id: '',
    describes: '属实',
    punishment_type: '1',
    punishment_list: [fine],
  })
  // Only the newcomer calls in, so the senior has been away long enough for the proposal to be
  // decided without them.
  await pass('6d')
  const decided = followUpOf(findOrder(complaint)!)!
  expect(decided.end_time).not.toBeNull()
  // The proposed penalty of 20 is booked as -2000, in hundredths.
  expect(db.one('SELECT available FROM bills WHERE key = ?', `fine ${decided.id}`)).toEqual({ available: -20_00 })
})
