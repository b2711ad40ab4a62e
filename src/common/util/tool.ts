import { setClipboard } from '@/platform/device'
import { showToast } from '@/platform/overlay'
import { storage, type StoredKey } from '@/platform/storage'
import { signature } from '@contract/signature'
import { getToken } from '../service/session'
import { nonce } from '../service/sign'

declare module '@/platform/storage' {
  interface StoredValues {
    wgtversion: string
  }
}

const toast = (text: string) => showToast({ title: text, duration: 1000 })

/** What a file that goes to the server directly is signed with: the session, the time and a nonce. */
function getHead() {
  const [token, time, noncestr] = [getToken(), `${Date.now()}`, nonce()]
  return { 'X-Access-Token': token, key: '', time, noncestr, sign: signature(token, time, '', noncestr) }
}

/** The version of the resources that the last update in place has installed. */
const getWgtversion = () => storage.get('wgtversion') || ''

/** Small tools that every page has at hand. */
export const $tool = {
  toast,

  copy: (text: string, message = '复制成功') =>
    setClipboard(text).then(
      () => toast(message || '复制成功'),
      ({ cancelled }) => cancelled || toast('复制失败'),
    ),

  setCache: (key: StoredKey, value: unknown) => storage.set(key, JSON.stringify(value) as never),

  getCache(key: StoredKey): unknown {
    try {
      return JSON.parse(`${storage.get(key) ?? null}`)
    } catch {
      return null
    }
  },

  getWgtversion,

  getSign: () => ({ ...getHead(), wgtinfo: getWgtversion() }),
}
