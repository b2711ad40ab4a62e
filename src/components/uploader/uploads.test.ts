import { beforeEach, expect, test, vi } from 'vitest'
import { createUploads, type SendOptions } from './uploads'

/** A server that answers when the test says so. */
function fakeServer() {
  const sent: (SendOptions & { file: string; answer: (ok?: boolean) => Promise<void> })[] = []
  const told: string[] = []
  const line = createUploads<string, string>({
    send: (file, options) =>
      new Promise((resolve, reject) => {
        // Waits after settling the promise, so that the callbacks have run and the next file has
        // been sent before the test looks.
        const answer = async (ok = true) => {
          if (ok) resolve(`https://files/${file}`)
          else reject(new Error('refused'))
          await settle()
        }
        sent.push({ ...options, file, answer })
      }),
    stored: (address) => void told.push(address.replace('https://files/', '')),
    ended: ({ arrived, failed, reason = '' }) =>
      void told.push(`${arrived} arrived, ${failed} failed ${reason as string}`.trim()),
  })
  const states = () => line.uploads.map(({ file, state }) => `${file} ${state}`)
  return { ...line, sent, told, states }
}
/**
 * Moves the clock by nothing, which still lets promise callbacks that are due run.
 */
const settle = () => vi.advanceTimersByTimeAsync(0)

beforeEach(() => void vi.useFakeTimers())

test('picks made at once go up one after another, each told on its own', async () => {
  const { add, sent, told, states } = fakeServer()
  void add(['a', 'b'])
  void add(['c'])
  await settle()
  expect(states()).toEqual(['a sending', 'b waiting', 'c waiting'])
  await sent[0]!.answer()
  // Only b has followed a; c waits although it came from another pick, as both share one line.
  expect(sent).toHaveLength(2)
  await sent[1]!.answer()
  await sent[2]!.answer()
  expect(told).toEqual(['a', 'b', '2 arrived, 0 failed', 'c', '1 arrived, 0 failed'])
  expect(states()).toEqual([])
})

test('a refused file joins nothing, holds up nobody, and can be tried again', async () => {
  const { add, retry, uploads, sent, told, states } = fakeServer()
  void add(['a', 'b'])
  await settle()
  await sent[0]!.answer(false)
  await sent[1]!.answer()
  expect(told).toEqual(['b', '1 arrived, 1 failed Error: refused'])
  expect(states()).toEqual(['a failed'])

  void retry(uploads[0]!)
  // The first call has already set the state back to waiting, so this one queues nothing and three
  // sends remain the total.
  void retry(uploads[0]!)
  await settle()
  expect(sent).toHaveLength(3)
  await sent[2]!.answer()
  expect(told.slice(2)).toEqual(['a', '1 arrived, 0 failed'])
})

test('a lost answer ends after 100 seconds of silence, and is still welcome later', async () => {
  const { add, retry, uploads, sent, told, states } = fakeServer()
  void add(['slow', 'next'])
  await vi.advanceTimersByTimeAsync(99_000)
  // Progress at 99 seconds starts the silence anew, so the file is still sending at 198 and fails
  // at 199.
  sent[0]!.onProgress(0.5)
  await vi.advanceTimersByTimeAsync(99_000)
  expect(states()).toEqual(['slow sending', 'next waiting'])
  await vi.advanceTimersByTimeAsync(1_000)
  expect(states()).toEqual(['slow failed', 'next sending'])
  await sent[1]!.answer()
  // The late answer is taken in with an outcome of its own, after the pick has already been
  // reported.
  await sent[0]!.answer()
  expect(told).toEqual(['next', '1 arrived, 1 failed', 'slow', '1 arrived, 0 failed'])

  void add(['twice'])
  await vi.advanceTimersByTimeAsync(100_000)
  void retry(uploads[0]!)
  await settle()
  // This answers the attempt that the retry aborted, so it is ignored; only the next one stores
  // the file.
  await sent[2]!.answer()
  await sent[3]!.answer()
  expect(told.filter((text) => text === 'twice')).toHaveLength(1)
})

test('what is taken out on its way is ended and never joins the list', async () => {
  const { add, remove, stop, uploads, sent, told, states } = fakeServer()
  void add(['a', 'b', 'c', 'd'])
  await settle()
  remove(uploads[1]!)
  // The second file went first, because removing this one moves the others up a place.
  remove(uploads[0]!)
  await sent[0]!.answer()
  expect(sent[0]!.signal.aborted).toBe(true)
  expect(states()).toEqual(['c sending', 'd waiting'])
  stop()
  await sent[1]!.answer()
  // A pick of which everything was dropped reports no outcome either.
  expect({ told, sent: sent.length }).toEqual({ told: [], sent: 2 })
})
