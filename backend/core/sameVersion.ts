import type { AsRead } from '../../contract/asRead'
import { text, whole } from './read'
import { refuse } from './refuse'

interface Versioned {
  version: number
}
type Read = { readonly [Field in keyof AsRead]?: unknown }

/**
 * What several people write or decide about has a `version`: a count of what people have changed there, which views,
 * payments and passing time leave as it is. Whoever has read another one would write over what they don't know, or
 * decide about it. Former pages stay on phones for weeks and name none.
 */
export function needSameVersion(record: Versioned, sent: Read, told = '内容已有更新，请查看最新内容后再提交。') {
  if (text(sent.version)) needVersion(record, sent, told)
}

/** The same where pages have always named one. */
export function needVersion({ version }: Versioned, sent: Read, told: string) {
  if (whole(sent.version) !== version) refuse(told)
}
