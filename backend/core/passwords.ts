import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto'
import { refuse } from './refuse'

const cost = { N: 2 ** 15, r: 8, p: 1, maxmem: 64 * 1024 * 1024 }

const scryptKey = (password: string, salt: string) =>
  new Promise<Buffer>((resolve, reject) => {
    scrypt(password.normalize(), salt, 32, cost, (error, key) => (error ? reject(error) : resolve(key)))
  })

/** Node.js also packs answers and reads files in its four threads, so passwords never take more than two of them. */
const lanes = 2
let busy = 0

interface Waiting {
  /** The account and the address. Whoever asks often stands behind everybody who asks for the first time. */
  sides: string[]
  turn: number
  start: () => void
}
let waiting: Waiting[] = []
const mostWaiting = 50

const countOf = (side: string) => waiting.filter(({ sides }) => sides.includes(side)).length

function next() {
  if (busy >= lanes || !waiting.length) return
  const first = waiting.reduce((best, one) => (one.turn < best.turn ? one : best))
  waiting = waiting.filter((one) => one !== first)
  busy++
  first.start()
}

/** Takes a tenth of a second, beside the main thread: endpoints do it in `prepare`. */
async function derive(password: string, salt: string, sides: string[]) {
  const turn = Math.max(0, ...sides.map(countOf))
  if (turn >= mostWaiting) refuse('操作太频繁，请稍后再试。')
  await new Promise<void>((start) => {
    waiting.push({ sides, turn, start })
    next()
  })
  try {
    return await scryptKey(password, salt)
  } finally {
    busy--
    next()
  }
}

/** What is stored of a password: its salt and what scrypt makes of both. */
export async function hashPassword(password: string) {
  const salt = randomBytes(16).toString('hex')
  return `${salt}:${(await derive(password, salt, [])).toString('hex')}`
}

/** `sides` are those who take turns with others: the account, the address. */
export async function isPassword(password: string, stored: string | null, ...sides: string[]) {
  const [salt, hash] = stored?.split(':') ?? []
  return !!salt && !!hash && timingSafeEqual(await derive(password, salt, sides), Buffer.from(hash, 'hex'))
}
