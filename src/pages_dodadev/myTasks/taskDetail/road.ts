import { onBackPress } from '@/platform/page'
import { redirectTo } from '@/platform/pageStack'
import { tabs } from './tabs'

/** What the pages of one work hand to each other. */
export interface WorkAddress {
  feedbackId: string
  goodsId: string
}

export function workAddress({ feedbackId, goodsId }: Record<string, unknown>): WorkAddress {
  return {
    feedbackId: `${(feedbackId as string | undefined) ?? ''}`,
    goodsId: `${(goodsId as string | undefined) ?? ''}`,
  }
}

/**
 * On their way to their materials talents go through pages that take each other's place. It begins and ends at the
 * work, where the chosen ones are.
 */
const open =
  (page: string) =>
  (work: WorkAddress, more: Record<string, unknown> = {}) =>
    redirectTo(`/pages_dodadev/myTasks/${page}`, { params: { ...work, ...more } })

export const toCopies = open('getFodder')
export const toStore = open('fodderStore')
export const toDownload = open('downloadFodder')
export const toWork = (work: WorkAddress) => open('taskDetail')(work, { jumpType: tabs.materials })

/** The work isn't below these pages, so the arrow has to bring it back. */
export const arrowLeadsTo = (go: () => unknown) =>
  onBackPress((reason) => {
    if (reason === 'arrow') go()
  })
