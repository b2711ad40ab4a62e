import { createHash, createHmac } from 'node:crypto'
import { decipher, encipher } from '../../contract/cipher'
import { setting } from './setting'

/** What lies in the database unreadable: card and identity numbers. Changing the key makes them useless. */
const inSource = 'tarvo-partner-secrets'
const key = setting('SECRETS_KEY', inSource)
export const isSealedWithKnownKey = key === inSource

export const seal = (text: string) => encipher(text, key)
export const unseal = (sealed: unknown) => (typeof sealed === 'string' && decipher(sealed, key)) || ''

/** All that the database keeps of a random secret: whoever reads it there can't use it. */
export const hashOf = (secret: string) => createHash('sha256').update(secret).digest('hex')

/**
 * The same for the same text and useless without the key: whether a sealed number is taken can be asked without opening
 * any.
 */
export const fingerprint = (text: string) => createHmac('sha256', key).update(text).digest('hex')

/** Enough of a number to know it again. */
export const masked = (number: string) => number.replace(/^(\d{4})\d+(\d{4})$/, '$1 **** **** $2')
