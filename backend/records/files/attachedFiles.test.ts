/*
 * Checks against a running backend how uploaded files are attached to records and how customer
 * service takes files. The helpers follow the order that the app needs: ticket asks for a token
 * and key, store uploads under them, and add attaches the stored file. The tests share one
 * backend, and the first test's steps build on each other.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { people, signedRequest, startBackend } from '../../testing'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

type Person = { id: string }

const form = (fields: Record<string, string>, name = 'proof.png') => {
  const body = new FormData()
  for (const [field, value] of Object.entries(fields)) body.append(field, value)
  body.append('file', new File(['GIF89a'], name))
  return body
}

/**
 * Both users file under this same table and id, which lets the test show that their lists stay
 * apart.
 */
const place = { tableName: 'file_rwfkb', attributionId: '569595959595959595' }

async function ticket(user: Person) {
  const sent = { ...place, firstPath: 'upload', secondPath: 'attachment', fileName: 'proof.png' }
  const { token, result } = await backend.call(user, 'POST /sys/file/uploadQiNiu', sent)
  return { token, key: result.fileSrc }
}

/**
 * Uploads without attaching, so a stored file is in no list until add is called.
 */
async function store(user: Person) {
  const { token, key } = await ticket(user)
  const answer = await fetch(`${backend.url}/upload`, { method: 'POST', body: form({ token, key }) })
  expect(answer.status).toBe(200)
  return key
}

const add = (user: Person, fileSrc: string) => backend.call(user, 'POST /sys/file/add', { fileSrc })
const listed = async (user: Person) =>
  (await backend.call(user, 'GET /sys/file/list', place)).result.map(({ fileSrc }) => fileSrc)

test('a record lists the files that have arrived and were added, to whoever added them', async () => {
  const [first, second, forgotten] = [
    await store(people.talent),
    await store(people.talent),
    await store(people.talent),
  ]
  // Only a ticket was drawn for this key and nothing uploaded, so adding it must fail.
  const { key: neverSent } = await ticket(people.talent)
  expect((await add(people.talent, neverSent)).success).toBe(false)
  expect((await add(people.merchant, first)).success).toBe(false)

  await add(people.talent, first)
  const { result: row } = await add(people.talent, second)
  // Adding the same file again must succeed quietly and leave it in the list once.
  await add(people.talent, second)
  expect(await listed(people.talent)).toEqual([first, second])
  expect(await listed(people.talent)).not.toContain(forgotten)

  // Everybody's identity cards are filed under this id.
  const theirs = await store(people.merchant)
  await add(people.merchant, theirs)
  expect(await listed(people.merchant)).toEqual([theirs])
  expect(await listed(people.talent)).toEqual([first, second])

  // The merchant knows the row's id, yet only the user who owns the file may take it off the
  // record.
  expect((await backend.call(people.merchant, 'DELETE /sys/file/delete', { id: row.id })).success).toBe(false)
  expect((await backend.call(people.talent, 'DELETE /sys/file/delete', { id: row.id })).success).toBe(true)
  expect(await listed(people.talent)).toEqual([first])
  // Taking a file off the list leaves it stored, so its address still answers.
  expect((await fetch(`${backend.url}/files/${second}-original.jpg`)).status).toBe(200)
})

test('files for the customer service come from signed-in users only, and lie at the address of the answer', async () => {
  const send = (token: string, change = {}) => {
    // Signed as a request without fields; the form brings its own type.
    const { headers } = signedRequest('DELETE /', {}, token)
    // fetch must set this header itself, as the multipart boundary in it comes from the form.
    delete headers['Content-Type']
    const address = `${backend.url}/api/customer/service/uploadFiles`
    return fetch(address, { method: 'POST', headers: { ...headers, ...change }, body: form({}, 'Chat.PNG') })
  }
  const token = backend.tokenOf(people.talent)
  const { code, result } = (await (await send(token)).json()) as { code: number; result: string }
  expect({ code, kept: await (await fetch(result)).text() }).toEqual({ code: 200, kept: 'GIF89a' })
  // The upload was named Chat.PNG; the address carries the ending in lower case.
  expect(result).toMatch(/\.png$/)

  expect((await send('')).status).toBe(401)
  // A wrong signature is reported in the JSON body, so the test reads the code there.
  expect(await (await send(token, { sign: 'made up' })).json()).toMatchObject({ success: false, code: 500 })
})
