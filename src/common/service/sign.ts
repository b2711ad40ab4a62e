/*
 * Turns what a caller asks for into a request that can be sent. `sign` picks the base address by
 * the path and stamps the time into the URL; for our own servers it also adds the token and a
 * signature. The time in the URL and the signed time come from the same `now`. Headers go into a
 * copy, so the caller's settings stay as they were.
 */
import { appVersion } from '@/platform/device'
import { signature } from '@contract/signature'
import { $config } from '../config'
import { getToken } from './session'

/** One request on its way: what the caller asked for, and what signing adds to it. */
export interface RequestSettings {
  url: string
  method: 'GET' | 'POST' | 'PUT' | 'DELETE'
  baseUrl?: string
  /** The body; with DELETE its fields travel in the address. */
  data?: unknown
  params?: Record<string, unknown>
  header?: Record<string, string>
}

/**
 * A short fraction is padded, so the length is 8 whatever was drawn: 0.5 reads `0.i` and becomes
 * `000000.i`.
 */
export const nonce = () => Math.random().toString(36).slice(-8).padStart(8, '0')

const isAbsolute = (url: string) => /https?:\/\//.test(url)

function backEndOf(url: string) {
  if (isAbsolute(url)) return ''
  if (url.includes('tarvoPartner/')) return $config.apiUrlZOR
  if (url.includes('qelapi/')) return $config.apiUrlTQ
  return $config.apiUrl
}

/** Requests to anybody but our own servers carry no token. */
const isOurs = (url: string) =>
  !isAbsolute(url) ||
  [$config.apiUrl, $config.apiUrlZOR, $config.apiUrlTQ].some((base) => isAbsolute(base) && url.startsWith(`${base}/`))

/**
 * An `=` shows that a field is there already: `/a` becomes `/a?_t=5`, and `/a?b=1` becomes
 * `/a?b=1&_t=5`.
 */
const withTime = (url: string, now: number) => {
  const start = url.includes('?') ? url : `${url}?`
  return `${start}${start.includes('=') ? '&' : ''}_t=${now}`
}

/**
 * Each field brings its own `&`, because `_t` stands in the address before it.
 */
const asQuery = (fields: object) =>
  Object.entries(fields)
    .map(([name, value]) => `&${encodeURIComponent(name)}=${encodeURIComponent(`${value}`)}`)
    .join('')

/** Chooses the back end, stamps the time and signs. */
export function sign(settings: RequestSettings, now = Date.now()): Required<RequestSettings> {
  const { method, data = {}, params = {} } = settings
  const ours = isOurs(settings.url)
  const token = ours ? getToken() : ''
  const header: Record<string, string> = { ...settings.header }
  let url = withTime(settings.url, now)
  if (method === 'DELETE') url += asQuery(data as object)
  else header.appVersion = `APP${appVersion()}`

  // Empty values, 0, false and objects are not signed. The `key` header lists the names in the
  // order in which their values are joined: `{ a: 1, b: '', c: 2 }` gives `a;c;` and `12`.
  const signed = Object.entries(method === 'DELETE' ? {} : params).filter(
    ([name, value]) => name && name !== 'appVersion' && value && typeof value !== 'object',
  )
  if (ours) {
    const time = `${now}`
    const noncestr = nonce()
    Object.assign(header, {
      'X-Access-Token': token,
      key: signed.map(([name]) => `${name};`).join(''),
      time,
      noncestr,
      sign: signature(token, time, signed.map(([, value]) => value).join(''), noncestr),
    })
  }
  return { url, method, baseUrl: backEndOf(settings.url), data, params, header }
}
