import {
  accountBanned,
  type Answer,
  type ApiResponse,
  type EndpointName,
  type Sent,
  type StatsResponse,
} from '../../contract/envelope'
import type { RoleId } from '../../contract/people/roles'
import type { Caller } from './caller'
import { bytesAdded, db } from './database'
import { firstAnswer, once } from './intentions'
import { letTimeAct } from './passing'
import { askedFrom, countFor, countToday, isTooOften } from './rates'
import { checkLengths } from './read'
import { Refusal, refuse, refuseUnknown, signInFirst } from './refuse'
import { tellTrouble } from './troubles'

export { refuse, refuseUnknown }

type Audience = 'everybody' | 'user' | RoleId | readonly RoleId[]
type CallerFrom<For> = For extends 'everybody' ? Caller | undefined : Caller

/** Anything may arrive under a known name; the readers of `read.ts` make values of it. */
type Received<Name extends string> = { readonly [Field in keyof Sent<Name>]?: unknown }

interface Access<Name extends string, For, Ready> {
  /** Who may ask: everybody (then the caller may be nobody), any signed-in user, holders of a role. */
  for: For
  /** Also answers users who are banned, which few endpoints do. */
  evenBanned?: boolean
  /**
   * How many characters the texts of some fields may have. Whatever a page limits as well comes from the contract:
   * `{ content: longestReply }`, or a whole table of limits, those below `shortText` included, for they may grow.
   */
  long?: { readonly [Field in keyof Sent<Name>]?: number }
  /**
   * How often a minute one user may ask, and how often the guests of one address; for what costs money or a secret.
   * Nobody asks for more than `mostRequests` in all.
   */
  most?: number
  /**
   * Slow work: a password's hash, another service. It runs before the transaction, so nobody else waits for it,
   * and the handler gets what it answers last. It may read and refuse, but writes nothing, and what it has read
   * can have changed by then:
   *
   *     { for: 'user', prepare: (_caller, sent) => hashPassword(text(sent.password)) },
   *     (caller, _sent, _phone, hash) => db.update('users', caller.id, { password: hash })
   */
  prepare?: (caller: CallerFrom<For>, sent: Received<Name>, phone: string) => Promise<Ready>
}

type ResultOf<Name extends string> =
  Answer<Name> extends StatsResponse<infer Data>
    ? Data
    : Answer<Name> extends ApiResponse<infer Result>
      ? Result
      : never

/** Fields that stand beside the result, where the contract has some. */
type Beside<Name extends string> = Omit<Answer<Name>, keyof ApiResponse | keyof StatsResponse>
type Told<Name extends string> = Answered<ResultOf<Name>, Beside<Name> & { message?: string }>
type Enveloped<Name extends string> = [keyof Beside<Name>] extends [never] ? ResultOf<Name> | Told<Name> : Told<Name>
type Outcome<Name extends string> = string extends Answer<Name> ? Bare : Enveloped<Name>

class Answered<Result, Extra> {
  constructor(
    readonly result: Result,
    readonly extra: Extra,
  ) {}
}

/** A result with more around it: a message of its own, or the fields that stand beside it. */
export const answer = <Result, Extra extends object>(result: Result, extra: Extra) => new Answered(result, extra)

class Bare {
  constructor(readonly text: string) {}
}

/** A text that is the whole answer, without an envelope. */
export const bare = (text: string) => new Bare(text)

type Fields = Record<string, unknown>
type Handle = (caller: Caller | undefined, sent: Fields, phone: string, ready: unknown) => unknown

interface Definition {
  access: Access<string, Audience, unknown> & { long?: Record<string, number>; prepare?: Handle }
  handle: Handle
}
const definitions = new Map<string, Definition>()

/**
 * Answers one endpoint of the contract. The handler runs in one transaction: when it refuses or fails,
 * nothing it has written stays. `phone` is the id of the phone that asks, signed in or not.
 */
export function endpoint<Name extends EndpointName, const For extends Audience, Ready = undefined>(
  name: Name,
  access: Access<Name, For, Ready>,
  handle: (caller: CallerFrom<For>, sent: Received<Name>, phone: string, ready: Ready) => Outcome<Name>,
) {
  if (definitions.has(name)) throw new Error(`Two endpoints answer "${name}".`)
  definitions.set(name, { access, handle } as unknown as Definition)
}

function admit({ access }: Definition, caller: Caller | undefined) {
  if (access.for === 'everybody') return
  if (!caller) return signInFirst()
  if (caller.bannedUntil && !access.evenBanned) refuse(`您的账号已封号，${caller.bannedUntil}解封。`, accountBanned)
  const roles = [access.for].flat()
  if (!roles.some((role) => role === 'user' || caller.roles.includes(role as RoleId))) {
    throw new Refusal('您没有权限进行此操作。', 403, 403)
  }
}

/** The most bytes that a request to this endpoint may have: enough for each long text, whatever its letters. */
export function largestBody(name: string) {
  const long = Object.values(definitions.get(name)?.access.long ?? {})
  return long.reduce((sum, characters) => sum + characters * 4, 64 * 1024)
}

/** In a minute. One address can belong to a whole school or town. */
const mostRequests = { user: 400, address: 4000 }

/**
 * In the same minute, in milliseconds: how long the machine works for one of them. Everybody else waits meanwhile, and
 * long lists, each of them allowed, could keep it busy for ever.
 */
const mostWork = { user: 4_000, address: 20_000 }
const workFor = (who: string) => `work for ${who}`

/** The processor's own time: nobody is to blame when the machine is slow for other reasons. */
const worked = () => Object.values(process.cpuUsage()).reduce((sum, part) => sum + part, 0) / 1000

function noted<Result>(who: string, work: () => Result) {
  const before = worked()
  try {
    return work()
  } finally {
    if (who) countFor(workFor(who), worked() - before)
  }
}

/**
 * In a day, in bytes: what one of them may add to the database, whatever it is. Some tables have limits of their own,
 * but on a full disk nobody is paid.
 */
const mostAdded = { user: 100 * 1024 ** 2, address: 1024 ** 3 }

function addingLittle<Result>(user: string | undefined, address: string, work: () => Result) {
  const had = bytesAdded()
  const result = work()
  const [who, more] = [user ?? address, bytesAdded() - had]
  if (who && more && countToday(who, more) > mostAdded[user ? 'user' : 'address'])
    refuse('今天提交的内容已达上限，请明天再试。')
  return result
}

/**
 * For paths that are no endpoints as well, such as those of files: whoever asks in a loop keeps others waiting. Nobody
 * keeps others at the same address out: neither users by what they are refused, nor guests those who have signed in.
 */
export function checkRate(name: string, most: number | undefined, user: string | undefined, address = '', phone = '') {
  const tooMany =
    (user && isTooOften(user, mostRequests.user)) ||
    (address && isTooOften(user ? `users at ${address}` : address, mostRequests.address)) ||
    countFor(workFor(user ?? address), 0) > (user ? mostWork.user : mostWork.address) ||
    (most && user && isTooOften(`${name} ${user}`, most)) ||
    (most && !user && address && isTooOftenForGuests(`${name} ${address}`, phone, most))
  if (tooMany) refuse('操作太频繁，请稍后再试。')
}

/** Ten colleagues may ask for a code in one minute. Phones can be made up, so that there is a limit for all of them. */
const isTooOftenForGuests = (what: string, phone: string, most: number) =>
  isTooOften(`${what} ${phone}`, most) || isTooOften(what, most * 10)

interface Reply {
  status: number
  body: object | string
}

/** The statistics back end has an envelope of its own. */
const isStats = (name: string) => name.includes('/qelapi/')
/** There some lists are known to have been answered by this word alone. */
const statsMessage = (name: string) => (/\/qelapi\/(circle|clue)\//.test(name) ? 'success' : '操作成功')

let inspect = (_name: string, _body: object, _sent: Fields) => {}
/** Tests look at every accepted answer before it leaves. */
export const inspectAnswers = (look: typeof inspect) => void (inspect = look)

function accepted(name: string, sent: Fields, result: unknown, extra = {}): Reply {
  const body = isStats(name)
    ? { status: '0000', codemsg: statsMessage(name), data: result, ...extra }
    : { success: true, code: 200, message: '操作成功', result, ...extra }
  inspect(name, body, sent)
  return { status: 200, body }
}

function replyWith(name: string, sent: Fields, outcome: unknown): Reply {
  if (outcome instanceof Bare) return { status: 200, body: outcome.text }
  return outcome instanceof Answered
    ? accepted(name, sent, outcome.result, outcome.extra)
    : accepted(name, sent, outcome ?? null)
}

const refused = (name: string, { message, code, status }: Refusal): Reply => ({
  status,
  body: isStats(name)
    ? { status: `${code}`, codemsg: message, data: null }
    : { success: false, code, message, result: null },
})

interface Asker {
  /** The id of the phone, and the address of its line; see `addressOf`. */
  phone: string
  address: string
  caller: () => Caller | undefined
  /** Gives what was sent, and may refuse as well. */
  read: () => Promise<Fields>
}

/** Runs the endpoint for whoever asks. */
export const respond = (name: string, asker: Asker) => askedFrom(asker.address, () => replyTo(name, asker))

async function replyTo(name: string, { phone, address, caller, read }: Asker): Promise<Reply> {
  try {
    const definition = definitions.get(name) ?? notFound(name)
    const { access, handle } = definition
    const admitted = () => {
      const who = caller()
      admit(definition, who)
      return who
    }
    checkRate(name, access.most, caller()?.id, address, phone)
    const sent = await read()
    checkLengths(sent, access.long)
    // What is prepared may be refused by now, because it was done the first time.
    const repeated = access.prepare && firstAnswer<Reply>(admitted(), name, sent)
    if (repeated) return repeated
    const ready = await access.prepare?.(admitted(), sent, phone)
    return db.transaction(() => {
      const who = admitted()
      letTimeAct(who)
      return addingLittle(who?.id, address, () =>
        once(who, name, sent, () =>
          noted(who?.id ?? address, () => replyWith(name, sent, handle(who, sent, phone, ready))),
        ),
      )
    })
  } catch (error) {
    if (error instanceof Refusal) return refused(name, error)
    tellTrouble(`${name} failed:`, error)
    return refused(name, new Refusal('系统繁忙，请稍后再试。', 500, 500))
  }
}

const unbuilt = new Set<string>()
/** What a subject has agreed on in the contract and still has to build. Whoever asks for it is told so. */
export const notYet = (...names: EndpointName[]) => names.forEach((name) => unbuilt.add(name))

function notFound(name: string): never {
  if (unbuilt.has(name)) refuse('该功能还在开发中，敬请期待。')
  throw new Refusal('没有这个接口。', 404, 404)
}

export const endpointNames = () => ({ answered: [...definitions.keys()], unbuilt: [...unbuilt] })
