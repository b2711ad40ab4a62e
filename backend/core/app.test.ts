/*
 * Sends real HTTP requests through the whole back end: signature, caller, envelope, transaction,
 * limits, played faults and the operator's commands. One back end serves all tests, so rows,
 * counts and the moved clock outlast the test that caused them, which is why several tests use a
 * person or an address of their own. Some requests are signed and sent over fetch, where a test
 * can spoil them in between; others go through the test back end's own call.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { EndpointName } from '../../contract/envelope'
import { taskIds } from '../seeds/tasks'
import { newIntention, people, signedRequest, startBackend } from '../testing'
import { db } from './database'
import { endpoint, refuse } from './endpoint'
import { isLocal } from './operator'
import { countFor } from './rates'

/** The statistics back end has no endpoint of its own yet; this one keeps what it gets and may refuse then. */
endpoint('POST /qelapi/test/echo' as 'POST /application/add', { for: 'everybody' }, (_caller, sent) => {
  // The row is written before the refusal, so that a refused call has something to undo.
  db.run('INSERT INTO usage VALUES (?, NULL, ?)', 'echo', '')
  return sent.code === 'no' ? refuse('不行。') : { id: String(sent.code) }
})

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

/**
 * The path is joined to the back end's address and the rest is handed to fetch as it is. Every
 * answer is read as JSON, so an endpoint that answers with plain text can't be asked this way.
 */
const send = async ({ path, ...request }: ReturnType<typeof signedRequest>) => {
  const answer = await fetch(backend.url + path, request)
  return { status: answer.status, body: (await answer.json()) as Record<string, unknown> }
}
/**
 * The spaces and the ampersand in "11 & 12" have to survive encoding, or the signature wouldn't
 * fit. Without a token it is a guest who asks.
 */
const dictionary = (token = '') =>
  signedRequest('GET /dict/dictDictionary/findDict', { tableName: '地区', parentId: '11 & 12' }, token)

test('a request counts only as it was signed', async () => {
  expect((await send(dictionary())).body.success).toBe(true)
  const token = backend.tokenOf(people.talent)
  // Each change comes after signing, so the signature no longer fits what is sent. The first one
  // relies on the query writing a space as "+": "11+" becomes "12+".
  const changes: [string, (request: ReturnType<typeof signedRequest>) => void][] = [
    ['a value', (request) => (request.path = request.path.replace('11+', '12+'))],
    ['a value named again', (request) => (request.path += '&parentId=12')],
    ['the token', ({ headers }) => (headers['X-Access-Token'] = backend.tokenOf(people.merchant))],
    ['no token', ({ headers }) => (headers['X-Access-Token'] = '')],
    ['the time', ({ headers }) => (headers.time = `${Number(headers.time) + 1}`)],
    ['the nonce', ({ headers }) => (headers.noncestr = 'aaaaaaaa')],
    ['the names', ({ headers }) => (headers.key = headers.key!.replace('parentId;', ''))],
    ['no signature', ({ headers }) => delete headers.sign],
  ]
  for (const [what, change] of changes) {
    // Changes are made in place, so each one needs a request of its own.
    const request = dictionary(token)
    change(request)
    // The refusal stands in the envelope: the HTTP status stays 200 while the code is 500.
    expect(await send(request), what).toMatchObject({
      status: 200,
      body: { code: 500, message: '非法操作，签名效验失败！' },
    })
  }
})

test('only the holder of a live token is a user', async () => {
  const staff = (token: string) => send(signedRequest('GET /user/getStaff', { id: people.merchant.staffId }, token))
  expect((await staff(backend.tokenOf(people.talent))).body.result).toMatchObject({ id: people.talent.staffId })
  // No token, a made-up one and a user's own id are all turned away, here by the HTTP status
  // itself.
  for (const token of ['', 'f'.repeat(64), people.talent.id]) expect((await staff(token)).status).toBe(401)
})

test('each back end answers in its own envelope, and a refusal leaves nothing behind', async () => {
  const echo = (code: string) => {
    // Signed without the code, which follows in the body: the signature is checked against headers
    // and query before the body is read.
    const request = signedRequest('POST /qelapi/test/echo')
    request.headers['Content-Type'] = 'application/x-www-form-urlencoded'
    return send({ ...request, body: `${new URLSearchParams({ code })}` })
  }
  expect((await echo('一 & 二')).body).toEqual({ status: '0000', codemsg: '操作成功', data: { id: '一 & 二' } })
  expect((await echo('no')).body).toEqual({ status: '503', codemsg: '不行。', data: null })
  // Two calls have each inserted a row, and only that of the answered one is left: the refusal has
  // rolled back the other.
  expect(db.all("SELECT * FROM usage WHERE type = 'echo'")).toHaveLength(1)
  expect(await send(signedRequest('GET /no/such/path'))).toMatchObject({ status: 404, body: { code: 404 } })
})

test('what is no record, or too much, is refused with a text for the user', async () => {
  // This is valid JSON, so parsing lets it through; the walk over its texts refuses it beyond
  // fifty levels. The last body is stopped earlier, by the size limit, whose text begins with the
  // same words.
  const deep = '['.repeat(30_000) + ']'.repeat(30_000)
  for (const body of ['{"type":', '[1', '"text"', deep, `{"type":"${'x'.repeat(3_000_000)}"}`]) {
    const request = { ...signedRequest('POST /global/public/buriedPoint/save'), body }
    expect((await send(request)).body).toMatchObject({ code: 503, message: expect.stringContaining('提交的内容') })
  }
})

test('an answer is kept for repetitions only where something was changed', async () => {
  const kept = () => db.one<{ count: number }>('SELECT count(*) AS count FROM intentions')!.count
  const sent = { taskId: taskIds.film, topStatus: '1', pageNo: 1, pageSize: 9999 }
  // Each call has a new key, so none is taken for a repetition of an earlier one and answered from
  // what was kept.
  const ask = (name: EndpointName) =>
    send(signedRequest(name, { ...sent, intention_key: newIntention() }, backend.tokenOf(people.merchant)))
  await ask('GET /merchant/tasks/findMerchantTaskList')
  // Time may have done something before the first answer.
  const before = kept()
  expect((await ask('GET /merchant/tasks/findMerchantTaskList')).body.success).toBe(true)
  expect(kept()).toBe(before)
  expect((await ask('GET /merchant/tasks/changeTaskTopStatus')).body.success).toBe(true)
  expect(kept()).toBe(before + 1)
})

test('a word that every object knows chooses nothing', async () => {
  const searchFields = (fieldName: string) => JSON.stringify([{ fieldName, value: '' }])
  // Any plain object inherits these names, so a bare lookup in a table of choices would find
  // something for them. As a sort order the word is passed over, as a search field it is refused.
  for (const word of ['constructor', '__proto__', 'toString']) {
    const goods = await backend.call(undefined, 'POST /tbk/material/optional', {
      search: '',
      sort: word,
      adzoneId: '',
      pageNo: 1,
      pageSize: 1,
    })
    expect(goods.success, word).toBe(true)
    const sent = { state: '', searchFields: searchFields(word), pageNo: 1, pageSize: 1 }
    const tasks = await backend.call(people.talent, 'POST /space/station/user/task', sent)
    expect(tasks.message, word).toBe('不支持按这个字段搜索。')
  }
})

test('nobody asks without end, neither a user nor an address', async () => {
  const ask = (token: string, address: string) => {
    const request = signedRequest('GET /sys/common/getUUID', {}, token)
    // The last address in the list is the one that counts; whatever stands before it could have
    // been sent by anybody.
    return send({ ...request, headers: { ...request.headers, 'X-Forwarded-For': `1.1.1.1, ${address}` } })
  }
  const token = backend.tokenOf(people.partner)
  // Others at the address have asked nearly as often as they may, and guests more often.
  countFor('users at 2.2.2.2', 3595)
  countFor('2.2.2.2', 4000)
  const answers = await Promise.all(Array.from({ length: 410 }, () => ask(token, '2.2.2.2')))
  // The ten refusals are due to the user's own limit, not to that of the address: another user at
  // the same address is still answered below.
  expect(answers.filter(({ body }) => body.success)).toHaveLength(400)
  expect((await ask('', '2.2.2.2')).body.success).toBe(false)
  // What is refused keeps nobody else out.
  expect((await ask(backend.tokenOf(people.agent), '2.2.2.2')).body.success).toBe(true)
  // One minute later the user may ask again. The clock stays moved for the tests that follow.
  await backend.operate('POST clock', { advance: '1m' })
  expect((await ask(token, '2.2.2.2')).body.success).toBe(true)

  const code = (address: string, mobile: string, phone?: string) => {
    const request = signedRequest('GET /sys/sms', { mobile, smsmode: 3 }, '', phone)
    return send({ ...request, headers: { ...request.headers, 'X-Forwarded-For': address } })
  }
  // The numbers differ, so no limit on a single number can be what refuses the sixth request. That
  // the refused number gets its code from another address shows the same.
  for (let at = 0; at < 5; at++) expect((await code('3.3.3.3', `1391234560${at}`)).body.success).toBe(true)
  expect((await code('3.3.3.3', '13912345699')).body.message).toContain('太频繁')
  expect((await code('4.4.4.4', '13912345699')).body.success).toBe(true)
  // Colleagues share an address, and each of them gets a code, until somebody makes up phones.
  const colleagues = []
  // Three digits after the eight make a full number of eleven, and each request names a phone of
  // its own.
  for (let at = 100; at < 200; at++)
    colleagues.push((await code('3.3.3.3', `13912345${at}`, `phone ${at}`)).body.success)
  // The first refusal is at index 45, so 45 codes were given here; with the five above, that makes
  // fifty for this address.
  expect([colleagues.indexOf(false), colleagues.includes(true)]).toEqual([45, true])
})

test('nobody keeps the machine busy for themselves', async () => {
  const ask = (who: { id: string }) => backend.call(who, 'GET /user/getStaff')
  let user = 0
  // Processor time is told in microseconds, so each reading is 1.5 seconds above the one before,
  // and a cheap request looks expensive.
  const clock = vi.spyOn(process, 'cpuUsage').mockImplementation(() => ({ user: (user += 1_500_000), system: 0 }))
  for (let time = 0; time < 3; time++) expect((await ask(people.almost)).success).toBe(true)
  // Restored before the next calls, so the refusal rests on time already counted, and the other
  // user isn't charged with invented time.
  clock.mockRestore()
  expect((await ask(people.almost)).message).toContain('太频繁')
  expect((await ask(people.invited)).success).toBe(true)
  await backend.operate('POST clock', { advance: '1m' })
  expect((await ask(people.almost)).success).toBe(true)
})

test('nobody finds out by their own account which numbers are registered', async () => {
  // Each call asks about another number, from 13800001000 on. Ten are answered and the eleventh is
  // refused.
  const ask = (at: number) =>
    backend.call(people.newcomer, 'POST /qelapi/user/modifyMobile', {
      mobile: `1380000${1000 + at}`,
      qel_service_customer_id: people.newcomer.staffId,
      is_confirm_cancel_mobile: '0',
    })
  for (let at = 0; at < 10; at++) expect((await ask(at)).status).toBe('0000')
  expect((await ask(10)).codemsg).toContain('太频繁')
})

test('the operator plays bad lines', async () => {
  const staff = () => backend.call(people.talent, 'GET /user/getStaff')
  // The connection is destroyed without an answer, so fetch itself fails and there is no status to
  // look at.
  await backend.operate('POST fault', { path: 'getStaff', answer: 'none' })
  await expect(staff()).rejects.toThrow('fetch failed')
  await backend.operate('POST fault', { path: 'getStaff', answer: 'broken' })
  await expect(staff()).rejects.toThrow('JSON')
  await backend.operate('POST fault', { path: 'getStaff', late: '0.3s', answer: 504 })
  const start = Date.now()
  expect((await staff()).code).toBe(504)
  // Slightly less than the 300 ms asked for, as timers and the clock don't round alike.
  expect(Date.now() - start).toBeGreaterThan(290)
  await backend.operate('POST fault', { clear: true })
  expect((await staff()).success).toBe(true)
})

test('a proxy that names nobody is known by its speech, and the operator can switch the commands off', async () => {
  const request = { socket: { remoteAddress: '127.0.0.1' }, headers: { host: 'localhost:8080' } }
  expect(isLocal({ ...request, httpVersion: '1.1' })).toBe(true)
  expect(isLocal({ ...request, httpVersion: '1.0' })).toBe(false)
  // The request has no HTTP version, which alone doesn't make it foreign, as the table below
  // shows; so it is the switch that turns it away. It is read at each call and needs no restart.
  vi.stubEnv('OPERATOR', 'off')
  expect(isLocal(request)).toBe(false)
  // Whoever asks from this machine isn't told that only this machine may ask.
  const told = async (path: string) => (await fetch(`${backend.url}${path}`, { method: 'POST' })).text()
  // The switch is looked at before the address, so even this machine gets the text about the
  // switch.
  expect(await told('/operator/reset')).toContain('OPERATOR=on')
  expect(await told('/notify/signIn')).toContain('还没有开通')
  // The commands in the last table need the switch back, or they would get 403 instead of 400.
  vi.unstubAllEnvs()
})

test.each([
  ['this machine', true, '127.0.0.1', {}],
  ['this machine over IPv6', true, '::1', { host: '[::1]:8080' }],
  ['a page of the app', true, '::ffff:127.0.0.1', { origin: 'http://localhost:8080', 'sec-fetch-site': 'same-origin' }],
  ['another machine', false, '192.168.1.7', {}],
  ['another machine that claims to be this one', false, '192.168.1.7', { 'x-forwarded-for': '127.0.0.1' }],
  ['a proxy on this machine', false, '127.0.0.1', { 'x-forwarded-for': '1.2.3.4' }],
  ['a foreign page', false, '127.0.0.1', { origin: 'https://example.com' }],
  ['a foreign page without an origin', false, '127.0.0.1', { 'sec-fetch-site': 'cross-site' }],
  ['a foreign name that leads here', false, '127.0.0.1', { host: 'example.com:8080' }],
])('operator commands from %s: %s', (_who, allowed, remoteAddress, headers) => {
  // The headers of the row come last, so a host given there replaces the usual one.
  expect(isLocal({ socket: { remoteAddress }, headers: { host: 'localhost:8080', ...headers } })).toBe(allowed)
})

// The first body isn't JSON, as its key has no quotes; the next two are JSON but no objects. In
// the last row the empty body counts as an empty object, and the command comes from the query
// alone.
test.each([
  ['', '{clear: true}', 'no JSON object'],
  ['', '[1]', 'no JSON object'],
  ['', 'true', 'no JSON object'],
  ['', '{"claer": true}', 'knows no "claer"'],
  ['?clear=false', '', 'Give "late"'],
])('a command that isn’t understood does nothing: %s %s', async (query, body, problem) => {
  const answer = await fetch(`${backend.url}/operator/fault${query}`, { method: 'POST', body })
  expect([answer.status, await answer.json()]).toEqual([400, { error: expect.stringContaining(problem) }])
})
