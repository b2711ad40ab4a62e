import { xchacha20poly1305 } from '@noble/ciphers/chacha.js'
import { managedNonce } from '@noble/ciphers/utils.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, hexToBytes, utf8ToBytes } from '@noble/hashes/utils.js'

/**
 * Keeps passwords and ids of a sign-in out of logs and caches on the way. The key is the server's
 * encryption string, which everybody may ask for: what arrives enciphered proves nothing.
 */
const cipher = (key: string) => managedNonce(xchacha20poly1305)(sha256(utf8ToBytes(key)))

export const encipher = (text: string, key: string) => bytesToHex(cipher(key).encrypt(utf8ToBytes(text)))

/** Undefined for anything that was not enciphered with this key. */
export function decipher(text: string, key: string): string | undefined {
  try {
    return new TextDecoder().decode(cipher(key).decrypt(hexToBytes(text)))
  } catch {
    return undefined
  }
}
