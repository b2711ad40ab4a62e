import { randomBytes } from 'node:crypto'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Answer, EndpointName, Sent } from '../../contract/envelope'
import { signature } from '../../contract/signature'
import { checkAnswers, refuseWrongAnswers } from './checkedAnswers'
import { callerOf, openSession } from '../core/caller'
import { resetClock } from '../core/clock'
import { db } from '../core/database'
import { clearFaults } from '../core/faults'
import { everybodySettled } from '../core/passing'
import { takeTroubles } from '../core/troubles'
import { closeAll } from '../records/people/closing'
import { startServer } from '../server'
import { forgottenMoney, unevenBalances } from './unevenBalances'
import { wholeReads } from './wholeReads'

export { advanceClock, msOf, resetClock, setClock } from '../core/clock'
export { people } from '../seeds/people'

/** The key of something that a user confirms, as the app makes it. */
export const newIntention = () => randomBytes(16).toString('hex')

/** Somebody leaves the platform, unless one of the records refuses. */
export const closeAccount = (user: { id: string; staffId: string; phone: string }) =>
  db.transaction(() => closeAll({ ...user, roles: [] }))

/** Sample people do nothing by themselves any more: what a test sees then is what time does. */
export function letSamplesRest() {
  db.run('DELETE FROM sample_merchants')
  db.run('DELETE FROM sample_talents')
}

const prefixOf = (path: string) =>
  path.includes('tarvoPartner/') ? '/partner' : path.includes('qelapi/') ? '/stats' : '/api'

/** A request as the app sends it: the fields of a GET signed, those of a DELETE in the address, others as JSON. */
export function signedRequest(name: string, sent: object = {}, token = '', phone = 'test-phone') {
  const [method = '', path = ''] = name.split(' ')
  const fields = Object.fromEntries(Object.entries(sent).map(([field, value]) => [field, `${value}`]))
  const signed = { identification_code: phone, ...(method === 'GET' && fields), sslVerify: 'true' }
  const query: Record<string, string> = method === 'DELETE' ? fields : signed
  const names = method === 'DELETE' ? [] : Object.keys(query).filter((field) => query[field])
  const [time, noncestr] = [`${Date.now()}`, 'k3j9x0ab']
  const values = names.map((field) => query[field]).join('')
  return {
    path: `${prefixOf(path)}${path}?${new URLSearchParams({ _t: time, ...query })}`,
    method,
    headers: {
      'Content-Type': 'application/json',
      'X-Access-Token': token,
      key: names.map((field) => `${field};`).join(''),
      time,
      noncestr,
      sign: signature(token, time, values, noncestr),
    } as Record<string, string>,
    body: ['POST', 'PUT'].includes(method) ? JSON.stringify(sent) : undefined,
  }
}

let endLast: (keeps?: boolean) => Promise<void> = async () => {}

/**
 * The real back end with its seeds, on a port and in a folder of its own, and an app's client to talk to
 * it. One runs at a time in a test file. Given a folder, it goes on with what lies there, and leaves it to the test.
 */
export async function startBackend(folder?: string, leaves = !!folder) {
  // A failed test may have left its own to the next one.
  await endLast()
  await checkAnswers()
  const place = folder ?? mkdtempSync(join(tmpdir(), 'tarvo-'))
  const server = await startServer(0, place)
  const url = `http://127.0.0.1:${server.port}`
  const tokens = new Map<string, string>()
  const end = (endLast = async (keeps = leaves) => {
    endLast = async () => {}
    takeTroubles()
    resetClock()
    clearFaults()
    await server.stop()
    if (!keeps) rmSync(place, { recursive: true, force: true })
  })

  /** The user's token; whoever has been signed out is signed in anew. */
  const tokenOf = (user: { id: string }) => {
    const known = tokens.get(user.id) ?? ''
    const token = callerOf(known) ? known : openSession(user.id)
    tokens.set(user.id, token)
    return token
  }

  /** Asks as this user, or as a guest; the answer is the back end's envelope, also when it refuses. */
  async function call<Name extends EndpointName>(user: { id: string } | undefined, name: Name, sent?: Sent<Name>) {
    const { path, ...request } = signedRequest(name, sent as object, user && tokenOf(user))
    const answer = await fetch(url + path, request)
    const bare = answer.headers.get('Content-Type')?.startsWith('text/plain')
    const body = (await (bare ? answer.text() : answer.json())) as Answer<Name>
    // What can't be settled rests for a minute.
    await Promise.race([everybodySettled(), new Promise((done) => setTimeout(done, 1000))])
    refuseWrongAnswers()
    return body
  }

  /** The cards on somebody's message tab, or those with a word in them: the open ones first. */
  async function cards(user: { id: string }, task_content = '') {
    const sent = { pageNo: 1, pageSize: 50, task_content }
    return (await call(user, 'GET /task_processing_center/page_list', sent)).result.records
  }

  return {
    url,
    folder: place,
    tokenOf,
    call,
    cards,

    /** What the open ones are called. */
    openCards: async (user: { id: string }, word?: string) =>
      (await cards(user, word)).filter((card) => !card.complete_status).map(({ title }) => title),

    /** Gives an operator's command: `operate('POST clock', { advance: '25h' })`. */
    async operate(name: string, sent?: object) {
      const [method, path] = name.split(' ')
      const answer = await fetch(`${url}/operator/${path}`, { method, body: sent && JSON.stringify(sent) })
      return (await answer.json()) as Record<string, unknown>
    },

    /** The provider's notice that an order is paid: "refunded" when it buys nothing any more. */
    async pay({ pay }: { pay: string }) {
      const { notify, amount } = JSON.parse(pay) as { notify: string; amount: string }
      const told = await fetch(url + notify, { method: 'POST', body: JSON.stringify({ amount }) })
      const { success, refunded } = (await told.json()) as { success?: boolean; refunded?: string }
      return refunded ? 'refunded' : success ? 'paid' : 'refused'
    },

    async stop(keeps?: boolean) {
      const uneven = [...unevenBalances(), ...forgottenMoney()]
      const slow = wholeReads()
      const [trouble] = takeTroubles()
      await end(keeps)
      if (trouble) throw trouble
      if (slow) throw new Error(slow)
      if (uneven.length)
        throw new Error(
          `Balances that differ from their bills, or money that belongs to nothing:\n${uneven.map((row) => JSON.stringify(row)).join('\n')}`,
        )
      refuseWrongAnswers()
    },
  }
}

type Backend = Awaited<ReturnType<typeof startBackend>>

/** Goes on with the same data, as if a version had left them that didn't know these lists of steps yet. */
export async function upgrade(former: Backend, ...unknown: string[]): Promise<Backend> {
  for (const record of unknown)
    if (!db.run('DELETE FROM layout WHERE record = ?', record)) throw new Error(`There are no steps of "${record}".`)
  await former.stop(true)
  return startBackend(former.folder, false)
}
