import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto'

const cost = { N: 2 ** 15, r: 8, p: 1, maxmem: 64 * 1024 * 1024 }

const scryptKey = (password: string, salt: string) =>
  new Promise<Buffer>((resolve, reject) => {
    scrypt(password.normalize(), salt, 32, cost, (error, key) => (error ? reject(error) : resolve(key)))
  })

/** Node.js also packs answers and reads files in its four threads, so passwords never take more than two of them. */
const lanes: Promise<unknown>[] = [Promise.resolve(), Promise.resolve()]
let turn = 0

/** Takes a tenth of a second, beside the main thread: endpoints do it in `prepare`. */
function derive(password: string, salt: string) {
  const lane = turn++ % lanes.length
  const key = lanes[lane]!.then(() => scryptKey(password, salt))
  lanes[lane] = key.catch(() => {})
  return key
}

/** What is stored of a password: its salt and what scrypt makes of both. */
export async function hashPassword(password: string) {
  const salt = randomBytes(16).toString('hex')
  return `${salt}:${(await derive(password, salt)).toString('hex')}`
}

export async function isPassword(password: string, stored: string | null) {
  const [salt, hash] = stored?.split(':') ?? []
  return !!salt && !!hash && timingSafeEqual(await derive(password, salt), Buffer.from(hash, 'hex'))
}
