/*
 * Carries out a tap on a menu entry. An entry with a route is pushed directly; one without is
 * looked up by its text in a table of functions that ask the server and then choose the page.
 */
import { merchantEntry } from '@/subjects/merchants/merchantEntry'
import { useSubmit } from '@/common/use/useSubmit'
import { usePage } from '@/platform/page'
import { $http, $message, $Router, getStoredUserInfo } from '@/services'
import { openDivision, openJoinedDivision } from './divisionEntry'
import type { AskingText, MenuEntry } from './menu'

/** Opens what stands behind the menu. Some entries ask the server first where the user belongs. */
export function useEntries() {
  const { isTop } = usePage()

  async function openMerchant() {
    const answer = await $http.post('/task/merchant/info', { id: getStoredUserInfo().id ?? '' })
    const page = merchantEntry(answer)
    // The user may have left the tab while the request ran, and then no page may open over the one
    // they are on.
    if (page && isTop()) $Router.push(page)
  }

  // The keys are typed by AskingText, so a new menu entry without a route doesn't compile until it
  // has its function here.
  const asking: Record<AskingText, [ask: () => Promise<unknown>, waiting?: string]> = {
    zu商家: [openMerchant, '跳转中'],
    我的部门: [() => openDivision(isTop)],
    我加入的部门: [() => openJoinedDivision(isTop)],
  }

  const { submit: open } = useSubmit(async ({ text, route }: MenuEntry) => {
    if (route) return $Router.push({ name: route })
    const [ask, waiting] = asking[text as AskingText]
    $message.loading(waiting)
    // The loading message goes away on failure too, and the rejection still reaches useSubmit.
    await ask().finally($message.loaded)
  })
  return { open }
}
