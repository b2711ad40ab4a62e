import { storage } from '@/platform/storage'
import { encipher } from '@contract/cipher'
import { $http } from './http'
import { ENCRYPTED_STRING } from './sessionKeys'

/** For passwords and ids of a sign-in. The server's key is asked for when a sign-out has just removed it. */
export async function encryptText(text: string) {
  const key = storage.get<string>(ENCRYPTED_STRING) || (await $http.get('/sys/common/getEncryptedString')).result
  return encipher(text, key)
}
