/*
 * Connects real WebSocket clients to a started back end and checks who gets a line, what arrives
 * on it and when it is cut. The tests call tell directly, which works because the back end runs in
 * the same process and shares the set of lines. Several checks rest on order: the next message to
 * arrive shows that an earlier one was held back.
 */
import { connect } from 'node:net'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { WebSocket } from 'ws'
import { people, startBackend } from '../../testing'
import { tell } from './socket'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

const open = (userId: string, protocols: string[]) =>
  new Promise<WebSocket>((resolve, reject) => {
    const socket = new WebSocket(`${backend.url.replace('http', 'ws')}/api/websocket/${userId}`, protocols)
    socket.on('open', () => resolve(socket)).on('error', reject)
  })
/**
 * Listens from the moment it is called, so call it right after the step that causes the message;
 * an earlier one is missed.
 */
const next = (socket: WebSocket) =>
  new Promise((resolve) => socket.once('message', (data: Buffer) => resolve(JSON.parse(data.toString()))))

test('a user’s line opens for that user alone and carries what is told to them', async () => {
  const { talent, merchant } = people
  const token = backend.tokenOf(talent)
  // Somebody else's id with a valid token, a wrong token, no token, and no protocols at all.
  const wrong: [string, string[]][] = [
    [merchant.id, ['tarvo', token]],
    [talent.id, ['tarvo', 'guess']],
    [talent.id, ['tarvo']],
    [talent.id, []],
  ]
  for (const [userId, protocols] of wrong) await expect(open(userId, protocols)).rejects.toThrow('401')

  const socket = await open(talent.id, ['tarvo', token])
  expect(socket.protocol).toBe('tarvo')
  socket.send(JSON.stringify({ type: '心跳', userUid: talent.id }))
  expect(await next(socket)).toEqual({ cmd: 'heartcheck' })

  // Sent first on purpose: if it reached the talent's line, the next message would be this one and
  // not code 101.
  tell(merchant.id, { code: 1001 })
  tell(talent.id, { code: 101, result: { realname: '新名字' } })
  expect(await next(socket)).toEqual({ code: 101, result: { realname: '新名字' } })

  await backend.call(undefined, 'POST /sys/logout', { token })
  tell(talent.id, { code: 1001 })
  // The line outlives the logout until the next round of checks and still answers any text. The
  // heartcheck arriving first proves that the 1001 was not delivered.
  socket.send('{}')
  expect(await next(socket)).toEqual({ cmd: 'heartcheck' })
  socket.close()
})

test('a phone that leaves before its answer, or never reads, harms nobody', async () => {
  const { hostname, port } = new URL(backend.url)
  const upgrade = 'GET /api/websocket/1 HTTP/1.1\r\nHost: x\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n'
  const leave = () =>
    new Promise((resolve) => {
      // Resets the connection as soon as the request is written, so the server's answer meets a
      // closed line.
      const line = connect(Number(port), hostname, () => line.write(upgrade, () => line.resetAndDestroy()))
      line.on('error', () => {}).on('close', resolve)
    })
  for (let time = 0; time < 20; time++) await leave()

  const deaf = await open(people.talent.id, ['tarvo', backend.tokenOf(people.talent)])
  const closed = new Promise((resolve) => deaf.on('close', resolve))
  deaf.pause()
  const news = { code: 101, result: { realname: 'x'.repeat(100_000) } } as const
  // About 20 MB in all, far above the 256 KB that may stay unread, so the server ends the line on
  // the way.
  for (let time = 0; time < 200; time++) tell(people.talent.id, news)
  // While paused, the client doesn't notice the end; it has to read again for "close" to come.
  deaf.resume()
  await closed
})

test('whoever talks without end is cut off', async () => {
  const { partner } = people
  const socket = await open(partner.id, ['tarvo', backend.tokenOf(partner)])
  const cut = new Promise((resolve) => socket.on('close', resolve))
  // Counts from 0 to 300, which makes 301 messages, one more than a minute allows.
  for (let word = 0; word <= 300; word++) socket.send('x')
  await cut
})
