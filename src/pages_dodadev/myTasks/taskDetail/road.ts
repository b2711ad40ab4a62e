import { onBackPress } from '@/platform/page'
import type { PageParameters } from '@contract/pageParameters'
import { tabs } from './tabs'
import { $Router } from '@/services'

/** What the pages of one work hand to each other. */
export interface WorkAddress {
  feedbackId: string
  goodsId: string
}

export const workAddress = ({ feedbackId = '', goodsId = '' }: Partial<WorkAddress>): WorkAddress => ({
  feedbackId,
  goodsId,
})

/**
 * On their way to their materials talents go through pages that take each other's place. It begins and ends at the
 * work, where the chosen ones are.
 */
export const toCopies = (params: PageParameters['getFodder']) => $Router.replace({ name: 'getFodder', params })
export const toStore = (params: PageParameters['fodderStore']) => $Router.replace({ name: 'fodderStore', params })
export const toDownload = (params: PageParameters['downloadFodder']) =>
  $Router.replace({ name: 'downloadFodder', params })
export const toWork = (work: WorkAddress) =>
  $Router.replace({ name: 'myTasksTaskDetail', params: { ...work, jumpType: tabs.materials } })

/** The work isn't below these pages, so the arrow has to bring it back. */
export const arrowLeadsTo = (go: () => unknown) =>
  onBackPress((reason) => {
    if (reason === 'arrow') go()
  })
