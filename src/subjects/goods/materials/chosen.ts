/*
 * Holds the pure helpers for chosen materials, which are kept as one list of videos and one of
 * pictures.
 */
import type { Chosen, GoodsMaterial } from '@contract/goods/promotion'

export type MaterialKind = keyof Chosen

export const materialTabs = [
  { value: 'video', text: '视频' },
  { value: 'picture', text: '图片' },
] as const satisfies readonly { value: MaterialKind; text: string }[]

export const countedTabs = (chosen: Chosen) =>
  materialTabs.map(({ value, text }) => ({ value, text: `${text}(${chosen[value].length})` }))

/** In the order in which they are sent. */
export const allOf = ({ video, picture }: Chosen) => [...video, ...picture]

/**
 * Looks through both lists, so the caller needn't know the kind, and returns new lists without
 * touching those passed in.
 */
export const without = (chosen: Chosen, { id: gone }: GoodsMaterial): Chosen => ({
  video: chosen.video.filter(({ id }) => id !== gone),
  picture: chosen.picture.filter(({ id }) => id !== gone),
})
