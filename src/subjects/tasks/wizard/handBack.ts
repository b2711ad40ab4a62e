import { storage } from '@/platform/storage'
import type { TaskForm } from '@contract/tasks/tasks'

declare module '@/platform/storage' {
  interface StoredValues {
    newTaskEdit: TaskForm
  }
}

/**
 * Some parts of a task are edited on pages of their own. What they have changed waits in the storage for the wizard:
 * a phone may close it while the camera takes a picture for a step.
 */
const key = 'newTaskEdit'

export const handBack = (changed: TaskForm) => storage.set(key, changed)

/** Once for each edit; nothing when the editor was just left. */
export function takeBack() {
  const changed = storage.get(key)
  storage.remove(key)
  return changed
}
