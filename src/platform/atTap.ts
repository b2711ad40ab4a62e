import { showModal } from './overlay'
import { cancelled } from './phoneError'

/**
 * Does what iPhones allow only right at a tap. Where a server was asked before, it comes too late, and waits for another
 * tap; whoever doesn't give it has turned back.
 */
export async function atTap<Result>(act: () => Promise<Result>, question: { content: string; confirmText: string }) {
  const turnedBack = (refusal: Error) => refusal.name === 'AbortError'
  try {
    return await act().catch(async (refusal: Error) => {
      if (turnedBack(refusal) || !(await showModal(question)).confirm) throw cancelled()
      return act()
    })
  } catch (refusal) {
    throw turnedBack(refusal as Error) ? cancelled() : refusal
  }
}
