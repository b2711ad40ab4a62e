/*
 * Turns a card's button type and path into one kind of destination for the caller to switch on.
 * The first check that fits wins, so their order is part of the result, and whatever fits none is
 * taken for a page of the app.
 */
import { readAddress } from '@/platform/pageStack'
import { $config } from '@/services'
import { cardPopups, type ProcessingCenterCard } from '@contract/messages'
import type { AppDescriptor } from '@/common/util/otherApps'

/** Where the button of a card leads. */
export type CardTarget =
  | { kind: 'miniProgram'; path: string; _envVersion?: string }
  | { kind: 'app'; app: AppDescriptor }
  | { kind: 'popup' }
  | { kind: 'tab' | 'page' | 'outside'; address: string }

/** The object in a JSON text; nothing for any other text. */
export function readObject(text: unknown): Record<string, unknown> | undefined {
  try {
    const value: unknown = typeof text === 'string' ? JSON.parse(text) : text
    // Null, arrays and plain values give nothing; an object comes back as a shallow copy.
    return typeof value === 'object' && value && !Array.isArray(value) ? { ...value } : undefined
  } catch {
    return undefined
  }
}

const tabs = ['homeIndex', 'circle', 'message/index', 'bossIndex', 'mineIndex', 'bossMyStore']

/** No page: it stands for enterprise WeChat. */
const enterpriseWeChatPath = '/pages_function/office/assetAnalysis/toolbox'
const enterpriseWeChat: AppDescriptor = {
  iosScheme: 'wxwork://',
  androidScheme: 'wxwork://',
  androidPkg: 'com.tencent.wework',
  iosStoreUrl: $config.enterpriseAppStoreUrl,
  androidMarketUrl: $config.enterpriseAppMarketUrl,
  tencentStore: $config.enterpriseTencentStoreUrl,
}

type Button = Pick<ProcessingCenterCard, 'id' | 'button_type' | 'button_path'>

export function targetOf({ id, button_type, button_path: path }: Button): CardTarget {
  // Type 4 decides before the path is looked at, so even a tab path opens in the mini program. Of
  // the query only _envVersion is kept.
  if (Number(button_type) === 4) {
    const { path: page, params } = readAddress(path)
    return { kind: 'miniProgram', path: page, _envVersion: params._envVersion }
  }
  const app = readObject(path)
  if (app) return { kind: 'app', app }
  // This has to come before the tabs, since a popup path can also contain a tab's path.
  if (cardPopups.includes(path)) return { kind: 'popup' }
  if (tabs.some((tab) => path.includes(`/pages/tabBar/${tab}`))) return { kind: 'tab', address: path }
  if (path === enterpriseWeChatPath) return { kind: 'app', app: enterpriseWeChat }
  if (/^[a-z][a-z\d+.-]*:/i.test(path)) return { kind: 'outside', address: path }
  // With id 7, a path that has a query gets &_id=7 and one without gets ?_id=7.
  return { kind: 'page', address: `${path}${path.includes('?') ? '&' : '?'}_id=${id}` }
}
