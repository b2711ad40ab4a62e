import { signature } from '../../contract/signature'

type Header = (name: string) => string | undefined

/**
 * Whether the headers `key`, `time`, `noncestr` and `sign` fit the token and the query. `key` names the
 * signed fields in their order. `query` must be what the endpoint reads, or one value could be signed
 * and another one used.
 */
export function isSigned(header: Header, query: Record<string, string>) {
  const { time, noncestr, sign } = { time: header('time'), noncestr: header('noncestr'), sign: header('sign') }
  if (!time || !noncestr || !sign) return false
  const names = (header('key') ?? '').split(';').filter(Boolean)
  const values = names.map((name) => (Object.hasOwn(query, name) ? query[name] : '')).join('')
  return sign === signature(header('X-Access-Token') ?? '', time, values, noncestr)
}
