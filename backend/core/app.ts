import type { HttpBindings } from '@hono/node-server'
import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response'
import { Hono, type Context, type MiddlewareHandler } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { compress } from 'hono/compress'
import { wronglySigned } from '../../contract/envelope'
import { callerOf } from './caller'
import { nowMs } from './clock'
import { db } from './database'
import { largestBody, respond } from './endpoint'
import { faultyAnswer } from './faults'
import { command, isLocal, isSwitchedOn } from './operator'
import { addressOf } from './rates'
import { receiveFile, type ReceivedFile } from './receiveFile'
import { Refusal, refuse } from './refuse'
import { isSigned } from './signature'
import { tellTrouble } from './troubles'

type Bindings = { Bindings: HttpBindings }

/** Everything this process answers. Records that need more than endpoints add their paths here. */
export const app = new Hono<Bindings>()

/** Bad lines can be played for every path, that of the file storage included. */
app.use(async (c, next) => {
  const fault = c.req.path.startsWith('/operator/') ? undefined : await faultyAnswer(c.req.path)
  if (fault === 'none') {
    c.env.outgoing.destroy()
    return RESPONSE_ALREADY_SENT
  }
  return fault ?? next()
})

interface FileTaker {
  /** Looks at who asks and at the fields before the file, and refuses before anything of it is taken. */
  admit: (fields: Record<string, string>, c: Context, announced: number) => () => void
  /** Moves the file from where it lies for the moment, or it is gone. */
  keep: (file: ReceivedFile, c: Context) => Response
  refused: (refusal: Refusal, c: Context) => Response
}
const fileTakers = new Map<string, FileTaker>()

/** Answers a path that takes a file, which is written as it arrives and never held as a body. */
export const takeFile = (path: string, taker: FileTaker) => void fileTakers.set(path, taker)

app.post('*', async (c, next) => {
  const taker = fileTakers.get(c.req.path)
  if (!taker) return next()
  try {
    return await receiveFile(
      c.env.incoming,
      (fields, announced) => taker.admit(fields, c, announced),
      (file) => taker.keep(file, c),
    )
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
    return taker.refused(error, c)
  }
})

/** How texts with the addresses of files are kept, and told to whoever comes by this host. The file storage knows. */
let files = { kept: (text: string) => text, told: (text: string, _host: string) => text }
export const addressForms = (forms: typeof files) => void (files = forms)

/** The host as the asking page knows it: a proxy may have changed it on the way. */
export function hostOf({ req }: Context) {
  const page = req.header('Referer') ?? ''
  return new URL(/^https?:/.test(page) && URL.canParse(page) ? page : req.url).origin
}

/** No page sends anything so deep, and whoever went through thousands of levels would run out of room. */
const deepest = 50

const eachText = (value: unknown, change: (text: string) => string, depth = 0): unknown => {
  if (typeof value === 'string') return change(value)
  if (!value || typeof value !== 'object') return value
  if (depth > deepest) refuse('提交的内容无法识别。')
  const inner = (one: unknown) => eachText(one, change, depth + 1)
  if (Array.isArray(value)) return value.map(inner)
  return Object.fromEntries(Object.entries(value).map(([field, one]) => [field, inner(one)]))
}

const tooLargeAnswer = { success: false, code: 503, message: '提交的内容太大，请减少后再试。', result: null }

async function readBody(c: Context): Promise<Record<string, unknown>> {
  if (!['POST', 'PUT'].includes(c.req.method)) return {}
  const body = await c.req.text()
  if (c.req.header('Content-Type')?.includes('application/x-www-form-urlencoded')) {
    return Object.fromEntries(new URLSearchParams(body))
  }
  try {
    const parsed: unknown = JSON.parse(body || '{}')
    if (typeof parsed === 'object') return { ...parsed }
  } catch {
    // Told below, like a body that is a bare text or number.
  }
  return refuse('提交的内容无法识别。')
}

/** What every request carries besides the fields of its endpoint. */
const transport = ['_t', 'identification_code', 'sslVerify']

function fieldsOf(query: Record<string, string>) {
  const fields = { ...query }
  transport.forEach((name) => delete fields[name])
  return fields
}

/** The main, the partner and the statistics back end: paths tell the endpoints apart, not prefixes. */
for (const prefix of ['/api', '/partner', '/stats']) {
  const nameOf = ({ req }: Context) => `${req.method} ${req.path.slice(prefix.length)}`
  const limited: MiddlewareHandler = (c, next) =>
    bodyLimit({
      maxSize: largestBody(nameOf(c)),
      // The rest of the body is never read, so the line can't be used again.
      onError: () => c.json(tooLargeAnswer, 200, { Connection: 'close' }),
    })(c, next)
  app.all(`${prefix}/*`, compress(), limited, async (c, next) => {
    // The statistics host has web pages, too.
    if (c.req.path.startsWith('/stats/web/')) return next()
    const header = (name: string) => c.req.header(name)
    const query = Object.fromEntries(new URL(c.req.url).searchParams)
    const { status, body } = await respond(nameOf(c), {
      phone: (query.identification_code ?? '').slice(0, 200),
      address: addressOf(c.env.incoming),
      caller: () => callerOf(header('X-Access-Token') ?? ''),
      async read() {
        if (!isSigned(header, query)) refuse(wronglySigned, 500)
        return eachText({ ...fieldsOf(query), ...(await readBody(c)) }, files.kept) as Record<string, unknown>
      },
    })
    const headers = { 'Cache-Control': 'no-store', Date: new Date(nowMs()).toUTCString() }
    const host = hostOf(c)
    if (typeof body === 'string') return c.text(files.told(body, host), 200, headers)
    const told = JSON.stringify(body, (_, value: unknown) =>
      typeof value === 'string' ? files.told(value, host) : value,
    )
    return c.body(told, status as 200, { ...headers, 'Content-Type': 'application/json' })
  })
}

const notJson = 'The body is no JSON object.'
/** What was told, if it can be read: without its fields, a command would do something else. */
async function readTold(c: Context) {
  const body = await c.req.text()
  try {
    const read: unknown = JSON.parse(body.trim() || '{}')
    return typeof read === 'object' && !Array.isArray(read) && read ? (read as Record<string, unknown>) : undefined
  } catch {
    return undefined
  }
}

const notHere = () =>
  `支付、微信、支付宝、Apple和一键登录${isSwitchedOn() ? '只能在运行后台的电脑上演示' : '还没有开通'}。`

/**
 * What an outside service tells this back end under "/notify/…": that somebody has paid, or who they are. Those
 * services are played, and their stand-ins believe people, so they tell it from this machine only, like the
 * operator's commands. In one transaction; a refusal is answered with its text.
 */
export const notice = (path: `/notify/${string}`, does: (what: Record<string, unknown>) => object) =>
  app.post(path, async (c) => {
    if (!isLocal(c.env.incoming)) return c.json({ message: notHere() }, 403)
    const told = await readTold(c)
    if (!told) return c.json({ message: notJson }, 400)
    const what = { ...told, ...c.req.param() }
    try {
      return c.json(db.transaction(() => does(what)))
    } catch (error) {
      if (error instanceof Refusal) return c.json({ message: error.message }, 400)
      throw error
    }
  })

app.all('/operator/*', async (c) => {
  if (!isSwitchedOn()) return c.json({ error: 'Commands are off here. OPERATOR=on brings them back.' }, 403)
  if (!isLocal(c.env.incoming)) return c.json({ error: 'Only this machine may give commands.' }, 403)
  const sent = await readTold(c)
  if (!sent) return c.json({ error: notJson }, 400)
  const { status, body } = command(c.req.method, c.req.path.slice('/operator/'.length), { ...c.req.query(), ...sent })
  // People read it in a terminal.
  return c.body(`${JSON.stringify(body, null, 2)}\n`, status, { 'Content-Type': 'application/json' })
})

app.onError((error, c) => {
  if (error instanceof Refusal) return c.text(error.message, 503)
  tellTrouble(`${c.req.method} ${c.req.path} failed:`, error)
  return c.text('Something went wrong.', 500)
})
