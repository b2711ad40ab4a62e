import { storage } from '@/platform/storage'
import { $http } from './http'
import { ENCRYPTED_STRING } from './sessionKeys'

async function ask() {
  const answer = await $http.get('/sys/common/getEncryptedString')
  if (!answer.success) return Promise.reject(answer)
  storage.set(ENCRYPTED_STRING, answer.result)
  return answer.result
}
let asked: Promise<string> | undefined

/** What the server wants passwords enciphered with. Each sign-out removes it, and a bad line may have kept it away since. */
export async function encryptionString(): Promise<string> {
  return storage.get(ENCRYPTED_STRING) || (asked ??= ask().finally(() => (asked = undefined)))
}
