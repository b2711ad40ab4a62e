import { materialKinds, type MaterialKind } from '@contract/materials'

declare module '@/platform/events' {
  interface AppEvents {
    /** Another page has put something into a group: which tab of the group shows it. */
    changeMenu: number
  }
}

export interface GroupTab {
  value: number
  text: string
  /** Which materials it lists; the first tab lists combinations. */
  kind?: MaterialKind
}

export const groupTabs: GroupTab[] = [
  { value: 0, text: '组合' },
  { value: 1, text: '文案', kind: materialKinds.copy },
  { value: 2, text: '视频', kind: materialKinds.video },
  { value: 3, text: '图片', kind: materialKinds.pictures },
]
export const tabs = { combinations: 0, copies: 1, videos: 2, pictures: 3 } as const
