import { MinCache as $cache } from '@/common/util/MinCache'
import { usePage } from '@/platform/page'
import { stack, type PageRecord } from '@/platform/pageStack'
import type { FirstTaskForm } from '@contract/tasks/firstVersion'

declare module '@/common/util/MinCache' {
  interface CachedValues {
    [wizard: `newTaskEdit ${string}`]: FirstTaskForm
  }
}

/** Tells one task that is written from the others, for whatever outlives the wizard's page. */
export const wizardKey = ({ path, params: { id, draftsID, republish } }: PageRecord) =>
  `newTaskEdit ${path} ${[id, draftsID, republish].filter(Boolean).join()}` as const
const keptDays = 7

/**
 * Some parts of a task are edited on pages of their own. What they have changed waits in the storage for the wizard:
 * a phone may close it while the camera takes a picture for a step. This is for a page that the wizard has opened.
 */
export function useHandBack() {
  const { record } = usePage()
  const wizard = stack[stack.findIndex(({ id }) => id === record.id) - 1]
  return {
    /** Tells what is edited for this wizard from the same part of other tasks. */
    about: wizard ? wizardKey(wizard) : '',
    /** What this page had changed when the phone closed it. */
    waiting: wizard && $cache.get(wizardKey(wizard)),
    handBack: (changed: FirstTaskForm) => wizard && $cache.set(wizardKey(wizard), changed, keptDays * 86_400),
  }
}

/** Once for each edit; nothing when the editor was just left. */
export function takeBack(wizard: PageRecord) {
  const changed = $cache.get(wizardKey(wizard))
  $cache.delete(wizardKey(wizard))
  return changed
}
