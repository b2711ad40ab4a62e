/*
 * Kills a back end in the middle of a payout and checks the balance after a restart on the same
 * data. A first back end gives the token and the starting balance, a separate process takes the
 * request and dies of it, and a last back end gets the same wish twice. Each has ended before the
 * next one starts, because they share `folder`.
 */
import { spawn } from 'node:child_process'
import { payTypes } from '../contract/money'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { holdings } from './core/ledger'
import { newIntention, people, signedRequest, startBackend } from './testing'

const { talent } = people
const folder = mkdtempSync(join(tmpdir(), 'tarvo-killed-'))
afterAll(() => rmSync(folder, { recursive: true }))

const payout = 'POST /pay/transfer'

/** Asks a back end that dies over the request. */
async function askMortal(diesAfter: string, wish: object, token: string) {
  const env = { ...process.env, DATA_DIR: folder, DIES_AFTER: diesAfter }
  const mortal = spawn(process.execPath, ['--import', 'tsx', 'backend/testing/mortal.ts'], {
    env,
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  // Listens before anything else is awaited: `exit` is emitted once, and a listener added after
  // the failed request could miss it.
  const ended = once(mortal, 'exit')
  const [port] = await once(mortal.stdout, 'data')
  const { path, ...request } = signedRequest(payout, wish, token)
  await expect(fetch(`http://127.0.0.1:${`${port}`.trim()}${path}`, request)).rejects.toThrow()
  expect(await ended).toEqual([null, 'SIGKILL'])
}

// The number is what is gone after the restart, in cents: nothing as long as the payout wasn't
// kept, the whole 100 yuan once it was.
test.each([
  ['a bill is written and its balance isn’t', 'bills', 0],
  ['all is written and nothing kept', 'intentions', 0],
  ['all is kept and nothing answered', 'keeping', 100_00],
])(
  'when %s, a killed back end loses no money, and the payout sent again happens once',
  async (_when, diesAfter, gone) => {
    // One object serves all the sends, so they carry the same `intention_key`.
    const wish = {
      amount: 100,
      paying_taxes: 0,
      payType: payTypes.alipay,
      mobile_phone_code: '',
      intention_key: newIntention(),
    }
    const before = await startBackend(folder)
    const had = holdings('wallet', talent.id).available
    const token = before.tokenOf(talent)
    await before.stop()

    await askMortal(diesAfter, wish, token)

    const after = await startBackend(folder)
    expect(holdings('wallet', talent.id).available).toBe(had - gone)
    // In the first two cases the first round pays and the second only repeats the answer; in the
    // third case both only repeat it. In the end 100_00 cents are gone, not 200_00.
    for (let time = 0; time < 2; time++) {
      expect(await after.call(talent, payout, wish)).toMatchObject({ success: true, result: { received_amount: 100 } })
    }
    expect(holdings('wallet', talent.id).available).toBe(had - 100_00)
    await after.stop()
  },
  90_000,
)
