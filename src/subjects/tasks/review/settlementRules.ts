import { $cache } from '@/common/util/MinCache'

declare module '@/common/util/MinCache' {
  interface CachedValues {
    /** The rules open by themselves wherever somebody settles. */
    nextShow: boolean
  }
}

export const rulesOpenThemselves = () => $cache.get('nextShow') === true
export const letRulesOpen = (open: boolean) => $cache.set('nextShow', open)
