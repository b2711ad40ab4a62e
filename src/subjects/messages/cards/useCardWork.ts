import { ref, shallowRef } from 'vue'
import type { ProcessingCenterCard } from '@contract/messages'

/** Which card of a page is being worked on in a popup. */
export function useCardWork() {
  const card = shallowRef<ProcessingCenterCard>()
  const shown = ref(false)
  function work(next: ProcessingCenterCard) {
    card.value = next
    shown.value = true
  }
  return { card, shown, work }
}
