import { facility } from './facility'
import { openSheet } from './overlay'
import { cancelled } from './phoneError'

export interface OutsideAccount {
  /** The person's id at the provider, the same for all apps of one maker. */
  id: string
  /** The person's id at the provider for this app. */
  openId: string
  name: string
}

export interface Terms {
  prefix: string
  items: { text: string; url: string }[]
  suffix: string
}

export interface OneClickView {
  logo?: string
  terms: Terms
}

/**
 * Signing in with what the phone already knows. In a browser a stand-in asks the user who they are and posts it to
 * `notify`, an address of the app's own host, before the promise resolves: `{ provider, id, openId, name }`, from the carrier
 * `{ provider: 'carrier', phone }`, each with the phone's `identification_code`. An id or a number that was not
 * confirmed there by the same phone a moment ago proves nothing. A user who leaves rejects with `cancelled`.
 */
export interface OutsideSignIn {
  signInOutside(provider: 'weixin' | 'apple', notify: string): Promise<OutsideAccount>
  /**
   * `authInfo` is the text that the back end has signed for Alipay; what comes back is the code it can ask Alipay
   * with. The stand-in reads `{ notify }` in the text, and is answered `{ authCode }` there.
   */
  authorizeAlipay(authInfo: string, appScheme: string): Promise<string>
  oneClickAvailable(): Promise<boolean>
  /** The number of this very phone, as its carrier knows it. Choosing another number counts as leaving. */
  oneClickNumber(view: OneClickView, notify: string): Promise<string>
}

const accountSheet = () => import('./overlays/AccountSheet.vue')
const oneClickView = () => import('./overlays/OneClickView.vue')

async function answerOf<Result>(opened: Promise<Result | undefined>) {
  const answer = await opened
  if (!answer) throw cancelled()
  return answer
}

const browser: OutsideSignIn = {
  signInOutside: (provider, notify) => answerOf(openSheet<OutsideAccount>(accountSheet, { provider, notify })),
  async authorizeAlipay(authInfo) {
    const { notify } = JSON.parse(authInfo) as { notify: string }
    const opened = openSheet<{ authCode: string }>(accountSheet, { provider: 'alipay', notify })
    return (await answerOf(opened)).authCode
  },
  oneClickAvailable: async () => true,
  oneClickNumber: (view, notify) => answerOf(openSheet<string>(oneClickView, { ...view, notify })),
}

export const {
  signInOutside,
  authorizeAlipay,
  oneClickAvailable,
  oneClickNumber,
  provide: provideOutsideSignIn,
} = facility(browser)
