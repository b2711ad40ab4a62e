import type { IncomingMessage } from 'node:http'
import { db } from './database'
import { keepClock } from './movedClock'
import { refuse, Refusal } from './refuse'
import { setting } from './setting'

type Run = (sent: Record<string, unknown>) => unknown

interface Command {
  method: string
  path: string
  line: string
  run: Run
}
const commands: Command[] = []

/**
 * What people without a screen in the app do: a carrier ships, a payment provider confirms. `name` is
 * the method and the path under "/operator/", with capitals for what is filled in: "GET sms/PHONE".
 */
export function operator(name: string, line: string, run: Run) {
  const [method = '', path = ''] = name.split(' ')
  commands.push({ method, path, line, run })
}

/**
 * Whoever serves the app to others switches the commands off: a proxy on this machine hands the whole world on
 * from here. With OPERATOR=on they stay in spite of it.
 */
export const isSwitchedOn = () => setting('OPERATOR', process.env.NODE_ENV === 'production' ? 'off' : 'on') === 'on'

/** Strangers can come here: nothing opens by what everybody can read in the README. */
export const isServedToOthers = () => !isSwitchedOn() || process.env.NODE_ENV === 'production'

/** Most proxies name whom they ask for. The others speak the old HTTP/1.0, as no browser and no curl does. */
const isPassedOn = (headers: IncomingMessage['headers'], httpVersion?: string) =>
  httpVersion === '1.0' || Object.keys(headers).some((name) => /^(x-forwarded-|x-real-ip$|forwarded$|via$)/.test(name))

type Asked = Pick<IncomingMessage, 'headers'> & { httpVersion?: string; socket: { remoteAddress?: string } }

/**
 * Whether a request comes from this machine and from no foreign web page. The connection's address
 * counts, since headers can be made up. The rest guards against proxies, and against pages in this machine's
 * browser: a foreign name that leads here, and an origin that isn't ours.
 */
export function isLocal({ socket, headers, httpVersion }: Asked) {
  const host = headers.host ?? ''
  return (
    isSwitchedOn() &&
    !isPassedOn(headers, httpVersion) &&
    /^(::ffff:)?127\.|^::1$/.test(socket.remoteAddress ?? '') &&
    /^(localhost|127\.[\d.]+|\[::1\])(:\d+)?$/.test(host) &&
    [undefined, `http://${host}`].includes(headers.origin) &&
    [undefined, 'same-origin', 'none'].includes(headers['sec-fetch-site'] as string | undefined)
  )
}

function match(pattern: string, path: string) {
  const [wanted, given] = [pattern.split('/'), path.split('/')]
  if (wanted.length !== given.length) return
  const filled: Record<string, string> = {}
  const fits = wanted.every((part, at) => {
    if (!/^[A-Z]+$/.test(part)) return part === given[at]
    filled[part] = given[at]!
    return given[at] !== ''
  })
  return fits ? filled : undefined
}

/**
 * What a command is told, as it was meant: the address holds texts only. Whoever misspells a field would get what is done
 * without it, which can be the opposite.
 */
function meant(sent: Record<string, unknown>, { line }: Command) {
  const unknown = Object.keys(sent).find((field) => !line.includes(`"${field}"`))
  if (unknown) refuse(`This command knows no "${unknown}". ${line}`)
  const told = (value: unknown) => (value === 'true' || value === 'false' ? value === 'true' : value)
  return Object.fromEntries(Object.entries(sent).map(([field, value]) => [field, told(value)]))
}

const list = () => Object.fromEntries(commands.map(({ method, path, line }) => [`${method} /operator/${path}`, line]))

export function command(
  method: string,
  path: string,
  sent: Record<string, unknown>,
): { status: 200 | 400 | 404; body: unknown } {
  if (method === 'GET' && !path) return { status: 200, body: list() }
  for (const candidate of commands) {
    const filled = candidate.method === method && match(candidate.path, path)
    if (!filled) continue
    try {
      const done = db.transaction(() => candidate.run({ ...meant(sent, candidate), ...filled }))
      keepClock()
      return { status: 200, body: done ?? { done: true } }
    } catch (error) {
      if (error instanceof Refusal) return { status: 400, body: { error: error.message } }
      throw error
    }
  }
  return { status: 404, body: { error: 'No such command. GET /operator/ lists them.' } }
}
