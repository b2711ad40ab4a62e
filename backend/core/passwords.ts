import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto'
import { turns } from './turns'

const cost = { N: 2 ** 15, r: 8, p: 1, maxmem: 64 * 1024 * 1024 }

const scryptKey = (password: string, salt: string) =>
  new Promise<Buffer>((resolve, reject) => {
    scrypt(password.normalize(), salt, 32, cost, (error, key) => (error ? reject(error) : resolve(key)))
  })

/**
 * Takes a tenth of a second, beside the main thread: endpoints do it in `prepare`. Node.js also packs answers and reads
 * files in its four threads, so passwords never take more than two of them.
 */
const { inTurn } = turns(2, 50, '操作太频繁，请稍后再试。')

/** What is stored of a password: its salt and what scrypt makes of both. */
export async function hashPassword(password: string) {
  const salt = randomBytes(16).toString('hex')
  return `${salt}:${(await inTurn([], () => scryptKey(password, salt))).toString('hex')}`
}

/** `sides` are those who take turns with others: the account, the address. */
export async function isPassword(password: string, stored: string | null, ...sides: string[]) {
  const [salt, hash] = stored?.split(':') ?? []
  if (!salt || !hash) return false
  return timingSafeEqual(await inTurn(sides, () => scryptKey(password, salt)), Buffer.from(hash, 'hex'))
}
