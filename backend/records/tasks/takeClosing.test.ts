/*
 * Plays one task until one talent is paid and another still waits as an applicant, then closes the
 * merchant's account and expects the application to be rejected and the task finished. After that
 * it writes the rows back as they were and runs an upgrade step, which has to lead to the same
 * end. Both checks go through one helper that reads what the waiting talent is shown.
 */
import { expect, test } from 'vitest'
import { roles } from '../../../contract/people/roles'
import { reviewRequests as wishes, type ReviewRequest } from '../../../contract/tasks/reviews'
import { takeStates } from '../../../contract/tasks/takes'
import { taskStates } from '../../../contract/tasks/tasks'
import { db } from '../../core/database'
import { topUp } from '../../core/movements'
import { closeAccount, letSamplesRest, newIntention, people, startBackend, upgrade } from '../../testing'
import { answers, form, playedWork, step } from '../../testing/playedWork'
import { addMerchant } from '../merchants/merchants'
import { grantRole, phoneOfNobody } from '../people/users'

const { agent, almost, invited: merchant, newcomer } = people

test('nobody waits for a merchant who has closed the account after all was paid', async () => {
  // Reassigned by the upgrade below. The helpers get a function, so they would follow the change.
  let backend = await startBackend()
  letSamplesRest()
  const { saveResume, apply, handIn, read } = playedWork(() => backend)
  addMerchant({ id: merchant.id, entry_type: 0, merchant_nickname: '罗曼', name: '罗曼' })
  grantRole(merchant.id, roles.merchant)
  topUp({ key: 'budget', cents: 100_00, merchant: merchant.id, title: '充值' })
  const open = { ...form({ employed_num: 1, is_multiple_settlement: 1 }), intention_key: newIntention() }
  const { result: taskId } = await backend.call(merchant, 'POST /task/info/save', open)
  await backend.call(agent, 'POST /customer/service/task/check', { id: taskId, version: 1, task_status: '20' })
  for (const who of [newcomer, almost]) await saveResume(who)
  // Both apply before anybody is accepted, since the one seat is full afterwards.
  const [paid, waiting] = [(await apply(newcomer, taskId)).result!, (await apply(almost, taskId)).result!]
  const ask = (status: ReviewRequest, more = {}) =>
    backend.call(merchant, 'GET /merchant/tasks/changeTaskFeedBackStatus', {
      taskId,
      feedbackId: paid,
      status,
      ...more,
    })
  await ask(wishes.accept)
  await handIn(newcomer, paid, answers([step('发布链接')], 'www.example.com/1'))
  await ask(wishes.settleMore, { income: '100', settledBefore: 0 })
  // The closing is refused while either side has unfinished takes, so the paid work is ended
  // first.
  expect(await ask(wishes.stopWork)).toMatchObject({ success: true })

  const standing = async () => [
    (await read(almost, waiting)).status,
    (await backend.call(almost, 'GET /user/tasks/getTaskInfo', { taskId })).result.task_status,
  ]
  expect(await standing()).toEqual([takeStates.applied, taskStates.approved])
  closeAccount(merchant)
  const over = [takeStates.rejected, taskStates.finished]
  expect(await standing()).toEqual(over)

  // As earlier versions have left it.
  db.update('users', merchant.id, { phone: phoneOfNobody(merchant.id) })
  // Without a due_time neither row would move with time. The upgrade step gives the task status 31
  // and its release time as due_time, which has passed, and the waiting application has to end
  // with it.
  db.update('tasks', taskId, { task_status: taskStates.approved, due_time: null })
  db.update('takes', waiting, { status: takeStates.applied, due_time: null })
  backend = await upgrade(backend, '2026-12-24 17:34 workOfNobody')
  expect(await standing()).toEqual(over)
  await backend.stop()
})
