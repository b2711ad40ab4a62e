/** Apps outside this one that it may open, by the scheme of their addresses. */
const apps: { scheme: string; name: string; androidPkg?: string }[] = [
  { scheme: 'wxwork', name: '企业微信', androidPkg: 'com.tencent.wework' },
  { scheme: 'weixin', name: '微信', androidPkg: 'com.tencent.mm' },
  { scheme: 'alipays', name: '支付宝', androidPkg: 'com.eg.android.AlipayGphone' },
  { scheme: 'taobao', name: '淘宝', androidPkg: 'com.taobao.taobao' },
  { scheme: 'tbopen', name: '淘宝', androidPkg: 'com.taobao.taobao' },
  { scheme: 'snssdk1128', name: '抖音', androidPkg: 'com.ss.android.ugc.aweme' },
  { scheme: 'kwai', name: '快手', androidPkg: 'com.smile.gifmaker' },
  { scheme: 'xhsdiscover', name: '小红书', androidPkg: 'com.xingin.xhs' },
  { scheme: 'itms-apps', name: 'App Store' },
  { scheme: 'market', name: '应用市场' },
]

export interface OutsideApp {
  androidPkg?: string
  iosScheme?: string
}

export const isKnownApp = ({ androidPkg, iosScheme }: OutsideApp) =>
  apps.some((app) => (androidPkg && app.androidPkg === androidPkg) || iosScheme?.startsWith(`${app.scheme}:`))

export interface Target {
  kind: 'web' | 'call' | 'mail' | 'app'
  name: string
  href: string
}

/**
 * The URL constructor throws on what it can't read; here that becomes undefined, which `targetOf`
 * passes on.
 */
function parse(text: string, base?: string) {
  try {
    return new URL(text, base)
  } catch {
    return undefined
  }
}

/** What an address leads to. Nothing for any other kind: it may come from outside, and must not run in here. */
export function targetOf(address: string, base = globalThis.location?.origin): Target | undefined {
  const text = address.trim()
  // Only a leading slash is resolved against the app's origin. "/orders" becomes a web address
  // there, while "orders" gets no base, fails to parse and leads nowhere.
  const own = text.startsWith('/') ? base : undefined
  const parsed = parse(text, own)
  if (!parsed) return undefined
  const { protocol, host, pathname, href } = parsed
  if (protocol === 'http:' || protocol === 'https:') return { kind: 'web', name: host, href }
  if (protocol === 'tel:') return { kind: 'call', name: pathname, href }
  if (protocol === 'mailto:') return { kind: 'mail', name: pathname, href }
  const app = apps.find(({ scheme }) => protocol === `${scheme}:`)
  return app && { kind: 'app', name: app.name, href }
}
