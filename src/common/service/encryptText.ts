import { storage } from '@/platform/storage'
import { encipher } from '@contract/cipher'
import { $http } from './http'
import { ENCRYPTED_STRING } from './sessionKeys'
import { nonce } from './sign'

/** Each sign-out removes the server's string, and a bad line may have kept it away since. */
async function encryptionString(): Promise<string> {
  const stored = storage.get<string>(ENCRYPTED_STRING)
  if (stored) return stored
  const answer = await $http.get('/sys/common/getEncryptedString')
  if (!answer.success) return Promise.reject(answer)
  storage.set(ENCRYPTED_STRING, answer.result)
  return answer.result
}

/** Enciphers passwords and ids for the server. */
export const encryptText = async (text: string) => encipher(text, await encryptionString())

/** The form in which the server takes an id or a number that an outside service has just confirmed. */
export const encryptConfirmed = (text: string) => encryptText(`${text},${Date.now()},${nonce()}`)
