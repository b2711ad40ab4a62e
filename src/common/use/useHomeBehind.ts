import { onBackPress } from '@/platform/page'
import { stack, switchTab } from '@/platform/pageStack'

/** For pages that belong to the home tab: their arrow leads there also when a link has opened them. */
export const useHomeBehind = () =>
  onBackPress((reason) => {
    if (reason === 'arrow' && stack.length === 1) switchTab('/pages/tabBar/homeIndex')
  })
