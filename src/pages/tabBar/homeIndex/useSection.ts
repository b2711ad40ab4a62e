import { reactive } from 'vue'

/**
 * What one section of a page shows. It keeps what it has until newer figures arrive, and a failure leaves
 * it as it was. `ask` gives nothing when the server refuses.
 */
export function useSection<Shown extends object>(ask: () => Promise<Shown | undefined>) {
  const section = reactive({ shown: undefined as Shown | undefined, failed: false, load })
  let question = 0

  async function load() {
    const mine = ++question
    section.failed = false
    const fresh = await ask().catch(() => undefined)
    if (mine !== question) return
    if (fresh) section.shown = fresh as typeof section.shown
    else section.failed = true
  }
  return section
}

export type Section<Shown extends object> = ReturnType<typeof useSection<Shown>>
