/*
 * Checks which requests reach a server under the same key, with a scripted server in place of the
 * network. `told` replaces each key by the position where it first occurred, so '0 0 2' means that
 * the second request repeated the first and the third was new. Names lead to entries in a cache
 * that outlives a single `useIntention`, so tests that use names need different ones.
 */
import { expect, test } from 'vitest'
import { noteUpload } from '../util/uploadedFiles'
import { useIntention } from './useIntention'

/** A server that answers as it is told: `true`, a refusal, or not at all. */
function server(...answers: (boolean | undefined)[]) {
  const keys: string[] = []
  let { confirmed, renew } = useIntention()
  const send = (money: number) =>
    confirmed({ money }, async ({ intention_key }) => {
      keys.push(intention_key)
      // Once the script is used up, `shift` gives undefined too, so further requests also go
      // unanswered.
      const success = answers.shift()
      if (success === undefined) throw undefined
      return { success }
    }).catch(() => 'no answer')
  /** Which of the requests were one and the same to the server. */
  const told = () => keys.map((key) => keys.indexOf(key)).join(' ')
  /** The phone closes the app, and the form is there again when it is opened. */
  const reopen = (name: string) => void ({ confirmed, renew } = useIntention(name))
  return { send, renew, told, reopen }
}

test('a lost answer is asked for again under the same key, also by the next tap', async () => {
  const { send, told } = server(undefined, undefined, undefined, true, true)
  expect([await send(200), await send(200)]).toEqual(['no answer', { success: true }])
  // The success before it has closed the intention, so the same 200 yuan now count as a new wish:
  // request 4 has its own key.
  await send(200)
  expect(told()).toBe('0 0 0 0 4')
})

test('an intention with a name outlives the app until its answer has come', async () => {
  const { send, told, reopen } = server(undefined, undefined, undefined, undefined, true, true)
  // The first two names use up two unanswered requests each. The third round finds the key of
  // request 0 in the cache and succeeds, which deletes it, so the fourth starts afresh.
  for (const name of ['one task', 'another task', 'one task', 'one task']) {
    reopen(name)
    await send(200)
  }
  expect(told()).toBe('0 0 2 2 0 5')
})

// A refusal is an answer as well and closes the intention. In the last two rows the first send
// takes two requests, so the new key shows up at position 2.
test.each([
  ['after a success', [true, true], 200, false, '0 1'],
  ['after a refusal', [false, true], 200, false, '0 1'],
  ['for another amount', [undefined, undefined, true], 300, false, '0 0 2'],
  ['when the user confirms anew', [undefined, undefined, true], 200, true, '0 0 2'],
])('another intention begins %s', async (_when, answers, next, anew, expected) => {
  const { send, renew, told } = server(...answers)
  await send(200)
  if (anew) renew()
  await send(next)
  expect(told()).toBe(expected)
})

test('a file that went up again and a record that was read again are the same wish, sent as it was the first time', async () => {
  const sent: object[] = []
  let version = 0
  const send = (picture: string) =>
    useIntention('a sample')
      .confirmed({ version: ++version, picture }, async (fields) => {
        sent.push(fields)
        throw undefined
      })
      .catch(() => {})
  for (const [place, size] of [
    ['files/1.jpg', 10],
    ['files/2.jpg', 10],
    ['files/3.jpg', 11],
  ] as const) {
    noteUpload(place, { name: 'chat.jpg', size } as Parameters<typeof noteUpload>[1])
    await send(`https://host/${place}-original.jpg`)
  }
  // The key is part of what is compared. The second picture has the name and size of the first, so
  // requests 2 and 3 repeat version 1 and the old address; size 11 makes another wish at 4.
  expect(sent.map((fields) => sent.findIndex((one) => JSON.stringify(one) === JSON.stringify(fields)))).toEqual([
    0, 0, 0, 0, 4, 4,
  ])
})
