import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'

/** The digest behind request signatures, as upper-case hexadecimal text. */
export const signHash = (text: string) => bytesToHex(sha256(utf8ToBytes(text))).toUpperCase()

/**
 * What both sides compute: the token's hash, the time, the signed values one after another
 * (percent-encoded) and the nonce.
 */
export const signature = (token: string, time: string, values: string, noncestr: string) =>
  signHash((token && signHash(token)) + time + encodeURIComponent(wellFormed(values)) + noncestr)

/** Half an emoji, left by a cut text, travels as U+FFFD and can't be percent-encoded otherwise. */
const wellFormed = (text: string) => text.replace(/\p{Surrogate}/gu, '\uFFFD')
