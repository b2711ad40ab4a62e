const brands = ['vivo', 'Xiaomi', 'Redmi', 'HUAWEI', 'HONOR', 'OPPO', 'OnePlus', 'realme', 'samsung', 'Meizu']

/** The browsers inside other apps drop every download without a word. */
export const dropsDownloads = (agent: string) => /Android.*; wv\)|(Android|iP(hone|ad|od)).*MicroMessenger/.test(agent)

/** What a browser's name for itself tells about the phone. */
export function readAgent(agent: string) {
  const ios = /(iPhone|iPad|iPod).*? OS (\d+(?:_\d+)*)/.exec(agent)
  if (ios) return { platform: 'ios' as const, system: ios[2]!.replaceAll('_', '.'), brand: 'Apple', model: ios[1]! }
  const android = /Android (\d+(?:\.\d+)*)(?:; ([^;)]*?)(?: Build\/[^;)]*)?[;)])?/.exec(agent)
  if (!android) return { platform: 'web' as const, system: '', brand: '', model: '' }
  const brand = brands.find((name) => agent.toLowerCase().includes(name.toLowerCase())) ?? ''
  return { platform: 'android' as const, system: android[1]!, brand, model: android[2] ?? '' }
}
