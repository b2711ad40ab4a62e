import { setClipboard } from '@/platform/device'
import { fileExists, keepFile } from '@/platform/localFiles'
import { storage } from '@/platform/storage'
import type { DictItem } from '@contract/system'
import { isEmpty, isNotEmpty } from './empty'
import { formatMoney, formatSalesAmount, transformMoney } from './money'

// Other builds of the app import these from here.
export { isEmpty, isNotEmpty } from './empty'
export { isIdCardNumber, isJSON, isMobileNumber, maskPhone } from './checks'
export { moment } from './moment'
export { smallToBig } from './money'

declare module '@/platform/storage' {
  interface StoredValues {
    /** Where the phone's own copy of a picture lies. */
    [copy: `IMAGE_CACHE_INFO_${string}`]: string
  }
}

const fileName = (address: string) => address.replace(/^.*\//, '').replace(/\.[^.]*$/, '')

/** Pictures on their way to the phone. Templates ask anew at every redraw. */
const underWay = new Set<string>()

type CopyKey = `IMAGE_CACHE_INFO_${string}`

async function keepCopy(address: string, key: CopyKey) {
  if (underWay.has(key)) return
  underWay.add(key)
  const path = await keepFile(address).catch(() => address)
  // A browser keeps pictures by itself, under their addresses, so there is no copy to remember.
  if (path !== address) storage.set(key, path)
  underWay.delete(key)
}

async function forgetLostCopy(path: string, key: CopyKey) {
  if (!(await fileExists(path))) storage.remove(key)
}

/** A source for an image element, at once: the phone's own copy when there is one, otherwise the address. */
export function getImageCache(address: string, name?: string) {
  if (!address) return address
  const key: CopyKey = `IMAGE_CACHE_INFO_${name || fileName(address)}`
  const copy = storage.get(key)
  if (copy) void forgetLostCopy(copy, key)
  else void keepCopy(address, key)
  return copy || address
}

/** The name of the entry with this id, or else with this value; 1 and "1" are the same value. */
function getDictName(list: Pick<DictItem, 'id' | 'value' | 'name'>[], key: string | number) {
  return list.find((item) => item.id === key || `${item.value}` === `${key}`)?.name ?? ''
}

/** Whether the signed-in user has been granted the action. */
const hasPermission = (action: string) => (storage.get('auth') || []).some((granted) => granted.action === action)

export const $utils = {
  isEmpty,
  isNotEmpty,
  copy: setClipboard,
  getImageCache,
  transformMoney,
  formatMoney,
  formatSalesAmount,
  getDictName,
  hasPermission,
}
