import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto'

const cost = { N: 2 ** 15, r: 8, p: 1, maxmem: 64 * 1024 * 1024 }
const derive = (password: string, salt: string) => scryptSync(password.normalize(), salt, 32, cost)

/** What is stored of a password: its salt and what scrypt makes of both. */
export function hashPassword(password: string) {
  const salt = randomBytes(16).toString('hex')
  return `${salt}:${derive(password, salt).toString('hex')}`
}

export function isPassword(password: string, stored: string | null) {
  const [salt, hash] = stored?.split(':') ?? []
  return !!salt && !!hash && timingSafeEqual(derive(password, salt), Buffer.from(hash, 'hex'))
}
