// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { storage } from '@/platform/storage'
import { accountBanned } from '@contract/envelope'
import { signature, signHash } from '@contract/signature'
import { $config } from '../config'
import { leaveSession } from './authApi'
import { $http, getDict, onBanned, onSessionRejected, timeout } from './http'
import { $message } from './message'
import { forgetSession, getToken, keepToken } from './session'
import { ACCESS_TOKEN } from './sessionKeys'
import { sign } from './sign'

/**
 * Each request takes the next answer from the front, so tests queue them in the order of sending.
 * They are functions because the body of a Response can be read once.
 */
const answers: (() => Response | Promise<Response>)[] = []
const sent = vi.fn(async (..._request: Parameters<typeof fetch>) => answers.shift()!())
const notice = vi.spyOn($message, 'error').mockImplementation(() => {})
const answer = (body: unknown, status = 200) => answers.push(() => Response.json(body, { status }))

beforeEach(() => {
  vi.stubGlobal('fetch', sent)
  forgetSession()
  // A test may leave answers unused, and the next one would receive them.
  answers.length = 0
  sent.mockClear()
  notice.mockClear()
})
// Done here rather than in the tests, so a failed one doesn't leave the clock faked for the next.
afterEach(() => void vi.useRealTimers())

const networkError = '网络请求错误 请稍后重试！！'

describe('answers', () => {
  // Each row has the HTTP status, the body, and the notice it causes, undefined meaning none. The
  // code counts by type as well: the number 503 shows its message, the string '503' doesn't.
  it.each([
    [200, { code: 503, message: '余额不足' }, '余额不足'],
    [200, { code: 500, message: '非法操作，签名效验失败！' }, '操作失败，请勿输入特殊字符或表情。'],
    [200, { code: 401 }, networkError],
    [200, { code: '503', message: '余额不足' }, undefined],
    [403, { code: 0 }, '拒绝访问'],
    [404, { code: 503, message: '已下架' }, '已下架'],
    [504, {}, undefined],
    [418, { message: '请重新提交' }, '请重新提交'],
    [418, {}, networkError],
  ])('status %i with %o tells the user: %s', async (status, body, text) => {
    answer(body, status)
    const outcome = $http.get('/user/getStaff')
    // With status 200 the caller gets the body even if its code tells of a failure; other statuses
    // reject with the body.
    await (status === 200 ? expect(outcome).resolves.toEqual(body) : expect(outcome).rejects.toEqual(body))
    expect(notice.mock.calls.map(([shown]) => shown)).toEqual(text ? [text] : [])
  })

  it('never shows the token, and calls a page of a broken line a failure', async () => {
    keepToken('secret-token')
    answers.push(() => new Response('<html>', { headers: { 'Content-Type': 'text/html' } }))
    await expect($http.get('/user/getStaff')).rejects.toBeUndefined()
    answers.push(() => Promise.reject(new TypeError('failed')))
    await expect($http.get('/user/getStaff')).rejects.toBeUndefined()
    // Whole argument lists are compared, so a token passed along as a further argument would fail
    // this too.
    expect(notice.mock.calls).toEqual([[networkError], ['没有网络了！']])
  })

  it('ends only the session that the server has rejected', async () => {
    // Forgetting the token, as the real handler does, is what makes the second 401 of the pair
    // belong to a session already over.
    const rejected = vi.fn(() => forgetSession())
    onSessionRejected(rejected)
    keepToken('old')
    for (let time = 0; time < 3; time++) answer({}, 401)
    await Promise.allSettled([$http.post('/sys/logout'), $http.post('/sys/logout')])
    expect(rejected).toHaveBeenCalledTimes(1)
    keepToken('old')
    // The third 401 arrives for 'old' when 'new' is already kept, so it must not end the new
    // session.
    const late = $http.post('/sys/logout')
    keepToken('new')
    await late.catch(() => {})
    expect(rejected).toHaveBeenCalledTimes(1)
  })

  it('sends nothing for somebody else than the window shows, and leaves them signed in', async () => {
    keepToken('first')
    // As another window does it.
    storage.set(ACCESS_TOKEN, 'second')
    // The window still holds 'first' while the storage says 'second'. The request is refused
    // before fetch and causes the one notice; leaveSession returns early without a word.
    await expect($http.post('/sys/logout')).rejects.toBeUndefined()
    leaveSession()
    expect([sent.mock.calls.length, notice.mock.calls.length]).toEqual([0, 1])
    expect(getToken()).toBe('second')
  })

  it('leaves it to the app to tell of a ban, once', async () => {
    const look = vi.fn()
    onBanned(look)
    answer({ success: false, code: accountBanned, message: '账号已封停' })
    const { message } = await $http.get('/user/getStaff')
    // The handler gets the text and the caller an empty message, so a page that shows the message
    // of a failed answer doesn't repeat it.
    expect([look.mock.calls, notice.mock.calls, message]).toEqual([[['账号已封停']], [], ''])
  })

  it('reach nobody after the session they were asked for, and tell of a server that does not answer', async () => {
    keepToken('old')
    answer({ code: 503, message: '余额不足' })
    answer({ message: '余额不足' }, 418)
    // Both are asked for with 'old' and answered after 'new' is kept. Even the answer with status
    // 200, which otherwise resolves, is then rejected with nothing in it.
    const late = [$http.get('/user/getStaff'), $http.post('/sys/logout')]
    keepToken('new')
    for (const request of late) await expect(request).rejects.toBeUndefined()
    expect(notice).not.toHaveBeenCalled()
    vi.useFakeTimers()
    // Like a real fetch that gets no answer, this one settles when its signal is aborted.
    answers.push(() => new Promise((_, fail) => sent.mock.lastCall![1]!.signal!.addEventListener('abort', fail)))
    // The expectation is attached before the clock moves; otherwise the rejection would come with
    // nobody listening.
    const unanswered = expect($http.get('/user/getStaff')).rejects.toBeUndefined()
    await vi.advanceTimersByTimeAsync(timeout)
    await unanswered
    expect(notice.mock.calls).toEqual([['网络请求超时，请稍后重试']])
  })
})

describe('requests', () => {
  it('share an answer only when they are equal, of one millisecond, and only read', async () => {
    // Faking Date alone holds the millisecond still while promises and timers go on as usual.
    vi.useFakeTimers({ toFake: ['Date'] })
    for (let time = 0; time < 9; time++) answer({ code: 200 })
    const table = (code: string, zorUserId?: string) => $http.get('/application/list', { code, zorUserId })
    await Promise.all([table('A', '1'), table('A', '2'), table('B')])
    // Three reads make two requests: those for 'A' share one although zorUserId differs, and 'B'
    // needs its own.
    expect(sent).toHaveBeenCalledTimes(2)
    const save = (id: string) => $http.post('/application/edit', { code: 'A', id })
    await Promise.all([save('1'), save('1'), save('2')])
    // Writes are not shared, even the two equal ones: 2 + 3 = 5.
    expect(sent).toHaveBeenCalledTimes(5)
    const first = table('A')
    // One millisecond later the same read goes out again although the first is still under way: 5
    // + 2 = 7.
    vi.setSystemTime(Date.now() + 1)
    await Promise.all([first, table('A')])
    expect(sent).toHaveBeenCalledTimes(7)
  })

  it('are signed over their plain values, in order', () => {
    keepToken('token')
    const params = { id: 'x1', pageNo: 1, name: '', list: [1], text: '中 文', on: true }
    const { url, header } = sign({ url: '/a/b', method: 'GET', params }, 1700000000000)
    expect(url).toBe('/a/b?_t=1700000000000')
    // The empty name and the list are left out of the key. The values of the others are joined in
    // the same order: 'x1', 1, '中 文' and true give "x11中 文true".
    expect(header.key).toBe('id;pageNo;text;on;')
    expect(header.sign).toBe(signature('token', '1700000000000', 'x11中 文true', header.noncestr!))
    // Spells out what signature does: the token is hashed first, and the values are
    // percent-encoded before the hash over the whole.
    expect(header.sign).toBe(
      signHash(`${signHash('token')}1700000000000x11%E4%B8%AD%20%E6%96%87true${header.noncestr}`),
    )
  })

  // The partner's prefix wins over the /qelapi/ that follows it. A full address of another host
  // gets no base and, above all, no token.
  it.each([
    ['tarvoPartner/qelapi/x', $config.apiUrlZOR, true],
    ['/qelapi/x', $config.apiUrlTQ, true],
    ['/user/x', $config.apiUrl, true],
    ['https://elsewhere.example/qelapi/x', '', false],
  ])('%s goes to %s and carries the token: %s', (url, base, ours) => {
    keepToken('token')
    const { baseUrl, header } = sign({ url, method: 'GET' })
    expect([baseUrl, header['X-Access-Token'] === 'token']).toEqual([base, ours])
  })

  it('keep what is deleted in the address, whatever it contains', () => {
    const { url, header } = sign({ url: '/a', method: 'DELETE', data: { id: 5, code: 'X&id=6' } }, 7)
    // Encoding turns & into %26, so the code can't pass for a second id. The key is empty because
    // these fields are not among the signed ones.
    expect(url).toBe('/a?_t=7&id=5&code=X%26id%3D6')
    expect([header.key, header.appVersion]).toEqual(['', undefined])
  })
})

it('a dictionary fills its list when the answer arrives, and is there at once the next time', async () => {
  // The two entries differ in state, and the one with state 0 must not appear in the list.
  const [used, unused] = [1, 0].map((state) => ({ id: `${state}`, value: state, state }))
  answer({ code: 200, result: [used, unused] })
  const first = getDict('jobs')
  expect(first).toEqual([])
  // The array returned empty is itself filled later, so whoever holds it needn't ask again.
  await vi.waitFor(() => expect(first).toEqual([used]))
  expect(getDict('jobs')).toEqual([used])
  expect(sent).toHaveBeenCalledTimes(1)
})
