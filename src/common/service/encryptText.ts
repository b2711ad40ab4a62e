import { encipher } from '@contract/cipher'
import { encryptionString } from './encryptionString'
import { nonce } from './sign'

/** Enciphers passwords and ids for the server. */
export const encryptText = async (text: string) => encipher(text, await encryptionString())

/** The form in which the server takes an id or a number that an outside service has just confirmed. */
export const encryptConfirmed = (text: string) => encryptText(`${text},${Date.now()},${nonce()}`)
