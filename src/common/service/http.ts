import { shallowReactive } from 'vue'
import { deviceId, restart } from '@/platform/device'
import { hideLoading } from '@/platform/overlay'
import { topPage } from '@/platform/pageStack'
import { storage } from '@/platform/storage'
import {
  accountBanned,
  wronglySigned,
  type Answer,
  type EndpointName,
  type PathOf,
  type Sent,
} from '@contract/envelope'
import type { DictItem } from '@contract/system'
import { $cache } from '../util/MinCache'
import { hearServerTime } from '../util/serverTime'
import { $message } from './message'
import { askUntilThere } from './missing'
import { getToken, isReplaced } from './session'
import { BAN_NOTICE } from './sessionKeys'
import { sign, type RequestSettings } from './sign'

declare module '@/common/util/MinCache' {
  interface CachedValues {
    [dictionary: `${string}${DictKind}`]: DictItem[]
    [asked: `${string}${DictKind}_cache`]: boolean
  }
}

/** How long an answer may take. */
export const timeout = 60_000
/** Work that takes the server longer than an answer may take otherwise. */
const patience: Partial<Record<string, number>> = { '/materialModule/materialsAlignment': 300_000 }
/** Ends a request whose answer takes longer. Phones of 2021 can't count the time for a signal by themselves. */
export function endAfter(ms: number) {
  const request = new AbortController()
  setTimeout(() => request.abort(), ms)
  return request.signal
}
const networkError = '网络请求错误 请稍后重试！！'
const tooLate = '网络请求超时，请稍后重试'

/**
 * A request that gets no answer rejects without a reason. The server may have acted all the same: whoever changes
 * something sends it again under the same key, or looks how things stand.
 */
export const isNoAnswer = (failure: unknown) => failure === undefined

let lostAnswers = 0
/** Many who read keep it to themselves when that fails: by this count it is known whether all were answered. */
export const countLostAnswers = () => lostAnswers
export function noAnswer(): Promise<never> {
  lostAnswers++
  return Promise.reject()
}

interface Body {
  code?: number
  message?: string
}

/** Answers to these are handed over without a notice, whatever their code: being no merchant, for one, is no failure. */
const raw = new Set(['/boss/talent/square/add/square', '/task/merchant/info'])

const noticeOf500 = (body: Body) =>
  body.message === wronglySigned ? '操作失败，请勿输入特殊字符或表情。' : networkError

let sessionRejected = () => {}
/** What happens when a server no longer knows the session. */
export const onSessionRejected = (handler: () => void) => void (sessionRejected = handler)

let banned = (_message: string) => {}
/** What happens when the user turns out to be banned. Whoever handles it tells the user. */
export const onBanned = (handler: typeof banned) => void (banned = handler)

function tellAccepted(body: Body, settings: RequestSettings) {
  if (raw.has(settings.url.split('?')[0]!)) return
  const isTold = storage.get(BAN_NOTICE) === true
  if (body.code === accountBanned) {
    if (!isTold) banned(body.message ?? networkError)
    // Pages that show it themselves would say the same once more.
    body.message = ''
  }
  // Each refusal would cover the notice of the ban with a shorter one.
  if (isTold) return
  if (body.code === 503) $message.error(body.message ?? networkError)
  else if (body.code === 500) $message.error(noticeOf500(body))
  else if (body.code === 401) $message.error(networkError)
}

function tellFailed(status: number, body: Body, settings: Required<RequestSettings>) {
  switch (Number(body.code) || status) {
    case 401: {
      // What a guest has asked for says nothing about the one who has signed in meanwhile.
      const isCurrent = settings.header['X-Access-Token'] === getToken()
      if (isCurrent && !topPage()?.path.includes('pages_mine/login')) sessionRejected()
      return
    }
    case 403:
      return $message.error('拒绝访问')
    case 404:
      return $message.error(`${settings.url}资源不存在`)
    case 500:
      return $message.error(noticeOf500(body))
    case 504:
      return
    default:
      $message.error(body.message || networkError)
  }
}

const addressOf = ({ baseUrl, url, params }: Required<RequestSettings>) => {
  const base = baseUrl && `${baseUrl.replace(/\/$/, '')}/`
  const query = Object.entries(params)
    .filter(([, value]) => value != null)
    .map(([name, value]) => `&${encodeURIComponent(name)}=${encodeURIComponent(asText(value))}`)
  return (base ? base + url.replace(/^\//, '') : url) + query.join('')
}
const asText = (value: unknown) => (typeof value === 'object' ? JSON.stringify(value) : String(value))

const isForm = (header: Record<string, string>) =>
  Object.entries(header).some(([name, value]) => /^content-type$/i.test(name) && value.includes('form-urlencoded'))

/** The token that went along belongs to a session that has ended since: nobody waits for the answer any more. */
const isOver = ({ header }: Required<RequestSettings>) =>
  !!header['X-Access-Token'] && header['X-Access-Token'] !== getToken()

let isRestarting = false
/** The page shows one person, and the server would do it for another: it begins anew, and until then sends nothing. */
export function isForAnother() {
  if (!isReplaced()) return false
  if (!isRestarting) {
    $message.error('登录的账号已在其他窗口变更，正在重新打开。')
    setTimeout(restart, 1500)
  }
  return (isRestarting = true)
}

async function send(settings: Required<RequestSettings>): Promise<unknown> {
  const { method, header, data } = settings
  if (isForAnother()) return Promise.reject()
  const hasBody = method === 'POST' || method === 'PUT'
  const form = hasBody && isForm(header)
  let answer: Response
  const asked = Date.now()
  const signal = endAfter(patience[settings.url.split('?')[0]!] ?? timeout)
  try {
    answer = await fetch(addressOf(settings), {
      method,
      headers: hasBody && !form ? { 'Content-Type': 'application/json', ...header } : header,
      body: hasBody ? (form ? new URLSearchParams(data as Record<string, string>) : JSON.stringify(data)) : undefined,
      signal,
    })
  } catch {
    if (isOver(settings)) return Promise.reject()
    hideLoading()
    $message.error(signal.aborted ? tooLate : '没有网络了！')
    return noAnswer()
  }
  if (settings.baseUrl) hearServerTime(answer.headers.get('Date'), asked)
  // The address of a made file comes as a bare text. With another status, it is a proxy that knows nothing.
  const bare = answer.status === 200 && answer.headers.get('Content-Type')?.startsWith('text/plain')
  const body = (await (bare ? answer.text() : answer.json()).catch(() => undefined)) as Body | undefined
  if (isOver(settings)) return Promise.reject()
  if (answer.status === 200 && body) {
    tellAccepted(body, settings)
    return body
  }
  hideLoading()
  tellFailed(answer.status, body ?? {}, settings)
  return body ? Promise.reject(body) : noAnswer()
}

const identified = (query: object = {}) => ({ identification_code: deviceId(), ...query, sslVerify: true })

/** An address with a query of its own is looked up by its path: comparing it with all of them takes ever longer. */
type WithQuery = `${string}?${string}`
type Bare<Url extends string> = Url extends `${infer Path}?${string}` ? Path : Url
type Query<Url extends string> = `GET ${Bare<Url>}` extends EndpointName
  ? [query?: Sent<`GET ${Bare<Url>}`>]
  : [misspelt: 'No endpoint has this path.' & never]
interface Options {
  header?: Record<string, string>
  /** The server reads these fields from the address, and no body. */
  inAddress?: boolean
}

/** The goods' own back end reads its fields from a form. */
export const asForm = { header: { 'content-type': 'application/x-www-form-urlencoded' } }

/** A client with requests under way of its own: each page that is a program by itself has one. */
export function createHttp() {
  /** Equal GET requests of one millisecond (a page and its parts asking for the same) share one answer. */
  const underWay = new Map<string, Promise<unknown>>()

  function request(settings: RequestSettings): Promise<unknown> {
    const ready = sign(settings)
    if (ready.method !== 'GET') return send(ready)
    const { zorUserId: _, ...params } = ready.params
    const key = `${ready.url}-${JSON.stringify(params)}`
    const shared = underWay.get(key) ?? send(ready).finally(() => underWay.delete(key))
    underWay.set(key, shared)
    return shared
  }

  return {
    get: <Url extends PathOf<'GET'> | WithQuery>(url: Url, ...[query]: Query<Url>) =>
      request({ url, method: 'GET', params: identified(query as object) }) as Promise<Answer<`GET ${Bare<Url>}`>>,

    post: <Path extends PathOf<'POST'>>(
      url: Path,
      data?: Sent<`POST ${Path}`>,
      { inAddress, ...options }: Options = {},
    ) => {
      const fields = inAddress ? { data: {}, params: identified(data as object) } : { data, params: identified() }
      return request({ url, method: 'POST', ...fields, ...options }) as Promise<Answer<`POST ${Path}`>>
    },

    put: <Path extends PathOf<'PUT'>>(url: Path, data?: Sent<`PUT ${Path}`>, options?: Options) =>
      request({ url, method: 'PUT', data, params: identified(), ...options }) as Promise<Answer<`PUT ${Path}`>>,

    delete: <Path extends PathOf<'DELETE'>>(url: Path, data?: Sent<`DELETE ${Path}`>) =>
      request({ url, method: 'DELETE', data }) as Promise<Answer<`DELETE ${Path}`>>,

    /** For addresses that only the server knows, such as those of its form descriptions. */
    request,
  }
}

/**
 * The one road to the servers. A promise resolves with the server's envelope whenever the HTTP
 * status is 200 and rejects otherwise; the usual notices have been shown by then.
 */
export const $http = { ...createHttp(), getDict, getDictAsync }

export const { get: requestGet, post: requestPost, delete: requestDelete } = $http

export type DictKind = 'effective' | 'all'

/** The dictionary as it was last known, at once. The list fills itself when a newer one arrives. */
export function getDict(table: string, kind: DictKind = 'effective') {
  const list = shallowReactive($cache.get(`${table}${kind}`) ?? [])
  if (!$cache.get(`${table}${kind}_cache`)) {
    void askUntilThere(async () => {
      const fresh = await getDictAsync(table, kind)
      if (fresh.length) list.splice(0, list.length, ...fresh)
      return list.length > 0
    })
  }
  return list
}

async function getDictAsync(table: string, kind: DictKind = 'effective') {
  const answer = await $http.get(`/dict/dictDictionary/findDict?tableName=${encodeURIComponent(table)}`)
  if (answer.code !== 200) return []
  const list = kind === 'effective' ? answer.result.filter((item) => item.state === 1) : answer.result
  $cache.set(`${table}${kind}_cache`, true, 3600)
  $cache.set(`${table}${kind}`, list)
  return list
}
