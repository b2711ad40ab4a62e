import { watch } from 'vue'
import { preloadPage, topPage } from '@/platform/pageStack'
import { isTabPage, tabBar } from './pageTable'

/** Where people mostly go from a page, besides the tabs. */
const likelyNext: Record<string, string[]> = {
  '/pages/tabBar/message/index': ['/pages/tabBar/message/detail'],
  '/pages/tabBar/mineIndex': ['/pages_mine/cash-withdrawal/index', '/pages_mine/user/setting'],
  '/pages_task/missionCenterHome/index': ['/pages_createtask/postTask/index'],
  '/pages_createtask/postTask/index': ['/pages_task/postTask/demandEditing'],
  '/pages_dodadev/dodadevSearch/index': ['/pages_dodadev/bountyTask/indexnew'],
  '/pages_dodadev/bountyTask/indexnew': ['/pages_dodadev/myTasks/editresume', '/pages_dodadev/myTasks/detailsnew'],
  '/pages_dodadev/myTasks/index': ['/pages_dodadev/myTasks/detailsnew', '/pages_dodadev/bountyTask/indexnew'],
  '/pages_mine/commodityLibrary/commodityLibrary': ['/pages_mine/commodityLibrary/detail'],
  '/pages/tabBar/savemoneyIndex': ['/pages_savemoney/mall/product/productDetails'],
  '/pages_mine/login/first': ['/pages_mine/login/register'],
}
const afterArriving = 1000

async function fetchNext(path: string) {
  const tabs = isTabPage(path) ? tabBar.map((tab) => tab.path) : []
  // One after the other, so that the line stays free for what the user does.
  for (const next of [...(likelyNext[path] ?? []), ...tabs]) await preloadPage(next).catch(() => {})
}

/** Fetches the code of the next pages while the user looks at this one, so that the tap finds it there. */
export function fetchAhead() {
  let waiting: ReturnType<typeof setTimeout> | undefined
  watch(
    () => topPage()?.path ?? '',
    (path) => {
      clearTimeout(waiting)
      waiting = setTimeout(() => void fetchNext(path), afterArriving)
    },
    { immediate: true },
  )
}
