import { watch, watchEffect } from 'vue'
import { quietly } from '@/common/util/quietly'
import { showBadge } from '@/subjects/messages/cards/badge'
import { encryptionString } from '@/common/service/encryptionString'
import { readHotline } from '@/common/service/hotline'
import { askForMissing, askUntilThere } from '@/common/service/missing'
import { isForAnother } from '@/common/service/http'
import { onSignOut, sameSession } from '@/common/service/session'
import { keepAppFiles } from '@/platform/appFiles'
import { keepScaleInFields } from '@/platform/fieldZoom'
import { stayAboveKeyboard } from '@/platform/keyboardRoom'
import { inForeground, onAppHide, onAppShow } from '@/platform/foreground'
import { lockPortrait, onNetworkChange } from '@/platform/device'
import { showAgain } from '@/platform/page'
import { preloadPage, startPageStack, tabs, topPage } from '@/platform/pageStack'
import { setStatusBarText } from '@/platform/statusBar'
import { onOtherWindow, onStorageFull, storage } from '@/platform/storage'
import { $http, $message, $store } from '@/services'
import { firstScreen, openFirstScreen } from '@/common/service/firstScreen'
import { fetchAhead } from './likelyNext'
import { listenToPhone } from './phoneNotes'
import { entryPage, isTabPage, pageTable, resolvePath } from './pageTable'
import { componentsPage, loadPage } from './pages'
import { hideBanNotice, refreshStaff } from '@/store/staff'

async function loadGrants() {
  const isSame = sameSession()
  const answer = await $http.get('/sys/permission/getUserPermissionByToken', { scope: 'phone' })
  if (answer.success && answer.result.auth && isSame()) storage.set('auth', answer.result.auth)
}

/** Fetched ahead, so that the sign-in pages need not wait for it. */
const keepEncryptionString = () => quietly(encryptionString().then($store.SET_ENCRYPTED))

/** The text of the phone's own bar stands over the page. */
const showStatusText = () =>
  setStatusBarText(pageTable.get(topPage()?.path ?? '')?.window.statusText === 'white' ? 'light' : 'dark')

/** What a broken line has kept from the page in front, it reads as soon as the line is back. */
function readOnceConnected() {
  let wasConnected = true
  onNetworkChange(({ isConnected }) => {
    if (isConnected && !wasConnected) {
      askForMissing()
      showAgain()
    }
    wasConnected = isConnected
  })
}

/** Last of all that a start fetches. Whoever comes back to an app that was left open may find a newer version. */
const keepFiles = () => void setTimeout(() => quietly(keepAppFiles()), 5000)

export function launch() {
  onStorageFull(() =>
    $message.error('手机存储空间不足，登录状态和没有提交的内容在关闭应用后不会保留，请清理手机空间。', 4000),
  )
  const isThere = startPageStack({
    resolve: (path) => {
      const target = resolvePath(path)
      const exists = pageTable.has(target) || (import.meta.env.DEV && target === componentsPage)
      return exists ? target : undefined
    },
    isTab: isTabPage,
    window: (path) => ({ title: pageTable.get(path)?.title, ...pageTable.get(path)?.window }),
    load: loadPage,
    entry: entryPage,
    afterLast: () => openFirstScreen(),
  })
  if (!isThere) $message.error('没有找到您要打开的页面')
  // Tab pages live long, but not longer than the session: the next user finds new ones.
  onSignOut(() => tabs.clear())
  if (topPage()?.path === entryPage) quietly(preloadPage(firstScreen()))

  showBadge()
  // Of whoever is signed in at the start, and of whoever signs in later.
  watch(
    () => $store.token,
    (token) => token && quietly(loadGrants()),
    { immediate: true },
  )
  keepEncryptionString()
  onSignOut(keepEncryptionString)
  void askUntilThere(readHotline)
  watchEffect(showStatusText)
  lockPortrait()
  keepScaleInFields()
  stayAboveKeyboard()
  fetchAhead()
  listenToPhone()
  readOnceConnected()
  // The last run may have ended with the notice on the screen.
  hideBanNotice()
  onAppShow(() => isForAnother() || quietly(refreshStaff()))
  // Two windows can stand side by side, and what is typed into this one would come back in the other person's forms.
  onOtherWindow(() => inForeground.value && isForAnother())
  onAppHide(hideBanNotice)
  onAppShow(keepFiles)
}
