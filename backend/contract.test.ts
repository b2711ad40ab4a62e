import { expect, test } from 'vitest'
import { contractSchema } from './contractSchema'
import { db } from './core/database'
import { answeredEndpoints } from './core/endpoint'
import { people, startBackend } from './testing'

/** What the app may ask although nobody answers it yet. Whoever builds one takes its line away. */
const unbuilt = [
  'GET /daily/tasks/setMyTasks',
  'GET /indicator_statistics/queryPersonalIndicatorByStaffId',
  'GET /message/sysSms/pageList',
  'GET /message/sysSms/template',
  'GET /user/public/query_user_info',
  'POST /lottery/list',
  'POST /lottery/user/list',
  'POST /message/sysSms/isHaveRead',
  'POST /space/station/all/task',
  'POST /space/station/user/task',
]

test('the back end answers what the contract names', async () => {
  const { properties = {} } = await contractSchema()
  const answered = answeredEndpoints()
  expect(Object.keys(properties).filter((name) => !answered.includes(name)).sort()).toEqual(unbuilt)
  expect(answered.filter((name) => !properties[name])).toEqual([])
})

test('an answer that lacks a field, or tells too much, fails the test that asks for it', async () => {
  const backend = await startBackend()
  const ask = () => backend.call(people.talent, 'GET /user/getStaff')
  await ask()
  db.layOut('ALTER TABLE staff RENAME hobby TO secret')
  await expect(ask()).rejects.toThrow("GET /user/getStaff: result.hobby is missing, result.secret isn't in the contract")
  await backend.stop()
})
