import { storage } from '@/platform/storage'
import type { FirstTaskForm } from '@contract/tasks/firstVersion'

declare module '@/platform/storage' {
  interface StoredValues {
    newTaskEdit: FirstTaskForm
  }
}

/**
 * Some parts of a task are edited on pages of their own. What they have changed waits in the storage for the wizard:
 * a phone may close it while the camera takes a picture for a step.
 */
const key = 'newTaskEdit'

export const handBack = (changed: FirstTaskForm) => storage.set(key, changed)

/** Once for each edit; nothing when the editor was just left. */
export function takeBack() {
  const changed = storage.get(key)
  storage.remove(key)
  return changed
}
