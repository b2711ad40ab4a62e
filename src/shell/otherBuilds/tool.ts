import { isBankCard, isEmail, isMobileNumber, isPassword, isResidentId } from '@/common/util/checks'
import { roundTo } from '@/common/util/money'
import { storage, type StoredKey } from '@/platform/storage'
import { $config } from '@/services'
import { fitRichText } from './richImages'
import { selectPictures } from './selectPictures'

export const tools = {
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

  starPhone: (value: number | string) => `${value}`.replace(/.{4}(?=.{4}$)/, '****'),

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
}
