import { showModal } from './overlay'

/**
 * Does what iPhones allow only right at a tap. Where a server was asked before, it comes too late, and waits for another
 * tap; whoever doesn't give it ends it as refused.
 */
export async function atTap<Result>(act: () => Promise<Result>, question: { content: string; confirmText: string }) {
  try {
    return await act()
  } catch (refusal) {
    // The user was asked, and has turned back.
    if ((refusal as Error).name === 'AbortError' || !(await showModal(question)).confirm) throw refusal
    return act()
  }
}
