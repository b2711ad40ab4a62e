/*
 * Brings a signed-in user into contact with the person who looks after them. `contactHr` prefers
 * the contact in the cache and falls back on `findHr`; then it copies a WeChat number, opens the
 * mini program, or hands instructions to `explain`.
 */
import { askToSignIn, isGuest } from '@/common/service/guest'
import { launchWeChatMiniProgram } from '@/common/util/otherApps'
import { topPage } from '@/platform/pageStack'
import { $cache, $config, $http, $tool, getStoredUserInfo } from '@/services'
import type { HrContact } from '@contract/people/contacts'

declare module '@/common/util/MinCache' {
  interface CachedValues {
    /** Whoever looks after the user. */
    hr: HrContact
  }
}

async function findHr() {
  const wish = { userId: getStoredUserInfo().id ?? '', type: 'search' } as const
  const answer = await $http.get('/wxmini/user/public/getHr', wish).catch(() => undefined)
  if (!answer?.success) return undefined
  // An answer without haveHr isn't cached, so the next call asks the server again and can find a
  // binding made meanwhile.
  if (answer.result?.haveHr) $cache.set('hr', answer.result)
  return answer.result
}

const talk = () =>
  launchWeChatMiniProgram({
    id: $config.miniProgramId,
    path: `packageHome/pages/partner/index?d=${getStoredUserInfo().staffId ?? ''}`,
  })

/** Leads to the person of the platform who looks after the user; `explain` tells those who have none how to get one. */
export async function contactHr(explain: (text: string) => void) {
  if (isGuest()) return askToSignIn()
  const known = $cache.get('hr')
  if (known && !known.wechat_qr_code) return $tool.copy(known.wechat_number, 'HR微信号已复制！')
  const asked = topPage()
  const hr = known ?? (await findHr())
  // The top page was noted before the request, so whoever has moved on by now isn't sent
  // elsewhere.
  if (!hr || topPage() !== asked) return
  if (hr.haveHr) return talk()
  explain(
    '您还未绑定您的专属HR，请先通过微信联系您的HR进行绑定！\n\n\n如没有HR微信，可通过【我】》【帮助与反馈】，添加您的专属HR微信。',
  )
}
