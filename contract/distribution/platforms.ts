/** The video platforms, by the code that records hold. Profiles name theirs as a text. */
export const videoPlatforms = [
  { code: 1, name: '抖音', short: '抖音', account: '抖音号' },
  { code: 2, name: '微信视频号', short: '视频号', account: '视频号' },
  { code: 3, name: '小红书', short: '小红书', account: '小红书号' },
  { code: 4, name: '快手', short: '快手', account: '快手号' },
] as const
export type PlatformCode = (typeof videoPlatforms)[number]['code']

/** By its code, which may arrive as digits, or by either of its names. */
export const videoPlatform = (wanted: unknown) =>
  videoPlatforms.find(({ code, name, short }) => [`${code}`, name, short].includes(`${wanted as string}`))

/** There people are known by their account alone, so it is their UID as well. */
export const isAccountUid = (platform: unknown) => [2, 4].includes(videoPlatform(platform)?.code ?? 0)
