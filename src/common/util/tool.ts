import { setClipboard } from '@/platform/device'
import { showToast } from '@/platform/overlay'
import { storage, type StoredKey } from '@/platform/storage'
import { signature } from '@contract/signature'
import { $config } from '../config'
import { getToken } from '../service/session'
import { nonce } from '../service/sign'
import { isBankCard, isEmail, isMobileNumber, isPassword, isResidentId } from './checks'
import { roundTo } from './money'
import { fitRichText } from './richImages'
import { selectPictures } from './selectPictures'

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

/** Checks for forms, and small tools that every page has at hand. */
export const $tool = {
  checkPhone: isMobileNumber,
  checkEmail: isEmail,
  checkPassword: (text: string) => isPassword(text, 8, 20),
  checkPassword1: (text: string) => isPassword(text, 6, 8),
  checkBankCard: isBankCard,
  checkCardId: isResidentId,

  /** Without decimals a number, otherwise a text that has exactly so many. */
  toFixed(value: number | string, digits: number | string = 0) {
    const places = Math.max(0, parseInt(`${digits}`) || 0)
    const rounded = roundTo(Number(value), places)
    return places ? rounded.toFixed(places) : rounded
  },

  toast,

  copy: (text: string, message = '复制成功') =>
    setClipboard(text).then(
      () => toast(message || '复制成功'),
      () => toast('复制失败'),
    ),

  starPhone: (value: number | string) => `${value}`.replace(/.{4}(?=.{4}$)/, '****'),

  setCache: (key: StoredKey, value: unknown) => storage.set(key, JSON.stringify(value) as never),

  getCache(key: StoredKey): unknown {
    try {
      return JSON.parse(`${storage.get(key) ?? null}`)
    } catch {
      return null
    }
  },

  removeCache: (key: StoredKey) => storage.remove(key),

  /** Takes what the browser's own one takes, and does nothing. */
  setTimeout: (_action?: unknown, _delay?: unknown) => {},

  randomStr: (length: number) => Array.from({ length }, () => Math.floor(Math.random() * 10)).join(''),

  /** Runs the action once; whoever owns the flag sets it again to allow the next time. */
  noMultipleClicks(this: { noClick?: boolean }, action: () => void) {
    if (!this.noClick) return
    this.noClick = false
    action()
  },

  isWeiXin: () => /MicroMessenger/i.test(globalThis.navigator?.userAgent ?? ''),

  checkImg: (html: string) => fitRichText(html, $config.fileHost),

  SelectChooseImg: selectPictures,

  getWgtversion,

  getSign: () => ({ ...getHead(), wgtinfo: getWgtversion() }),
}
