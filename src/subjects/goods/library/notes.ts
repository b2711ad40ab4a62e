import type { GoodsNote } from '@contract/goods/library'

/** What a note says, without markup, for whoever copies it. */
export const plainText = ({ content }: Pick<GoodsNote, 'content'>) =>
  (content?.text_content ?? '').replace(/<[^<>]*>/g, '').trim()
