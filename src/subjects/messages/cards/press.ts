import { isAppInstalled, leaveTo, openUrl, systemInfo } from '@/platform/device'
import { showModal, showToast } from '@/platform/overlay'
import { navigateTo, switchTab } from '@/platform/pageStack'
import { storage } from '@/platform/storage'
import { $config, $http, $message } from '@/services'
import type { ApiResponse } from '@contract/envelope'
import { cardButtons as buttons, cardTitles as titles, type ProcessingCenterCard } from '@contract/messages'
import { navigateToMiniProgram, offerAppDownload, openAppOrStore, type AppDescriptor } from '@/common/util/otherApps'
import { confirmCards, queueCards, queuedCards } from './confirm'
import { isHealthReview, parametersOf, popupOf } from './popups/popupOf'
import { readObject, targetOf, type CardTarget } from './target'

declare module '@/platform/storage' {
  interface StoredValues {
    /** The user was led to the indicators to confirm them. */
    is_confirm_index: boolean
  }
}

/** Some servers write it out. */
const doneWords: unknown[] = [1, '1', 'completed']
export const isDone = ({ complete_status }: ProcessingCenterCard) => doneWords.includes(complete_status)

/** A card comes from a server, but nobody else's address may learn of the session that goes along. */
const isOwnPath = (url: string) => /^\/(?![/\\])/.test(url) && !url.includes('://')

/** Tells the server path that the card names of the press. False: it was refused or not reached. */
async function report({ id, trigger_interface_button: url }: ProcessingCenterCard, parameters: object) {
  if (!url || queuedCards().includes(id)) return true
  if (!isOwnPath(url)) return false
  const answer = await $http.request({ url, method: 'POST', data: { ...parameters, id } }).catch(() => undefined)
  return !!(answer as ApiResponse | undefined)?.success
}

/** Done when the app says so: at a press or, when the press would do nothing else, at the first view. */
export const isDoneByApp = (card: ProcessingCenterCard) =>
  Number(card.result_verification_method) === 1 && Number(card.button_type) !== 3
export const isDoneByView = (card: ProcessingCenterCard) =>
  isDoneByApp(card) && !card.button_path && !card.trigger_interface_button

async function finish(card: ProcessingCenterCard) {
  if (isDoneByApp(card)) return (await confirmCards([card.id])).length > 0
  if (Number(card.result_verification_method) === 2 && !isDone(card)) queueCards([card.id])
  return true
}

const isInstalled = ({ iosScheme, androidPkg }: AppDescriptor) =>
  isAppInstalled(systemInfo().platform === 'ios' ? { iosScheme } : { androidPkg })

/** Has the server prepare a moment, which the user then publishes in the other app. */
async function createMoment(app: AppDescriptor, { id, interface_parameter_transmission }: ProcessingCenterCard) {
  const given = readObject(interface_parameter_transmission)
  if (!given) return false
  const moment = { popular_science_id: `${given.popular_science_id}`, user_id: `${given.staff_id}`, id }
  $message.loading('创建中...')
  const answer = await $http.post('/customer/service/public/add_moment_task', moment).catch(() => undefined)
  $message.loaded()
  if (answer?.code !== 200) {
    if (answer) showToast({ title: '创建失败' })
    return false
  }
  showToast({ title: '创建成功，请前往企业微信发布吧！' })
  setTimeout(() => openUrl(app.androidScheme ?? '') || offerAppDownload(app.androidMarketUrl), 1500)
  return true
}

const launchPage = (path: string, _envVersion?: string) =>
  new Promise<boolean>((resolve) => {
    void navigateToMiniProgram({
      appId: $config.miniProgramId,
      path,
      _envVersion,
      success: () => resolve(true),
      fail: ({ errMsg, cancelled }) => {
        if (!cancelled) showToast({ title: errMsg })
        resolve(false)
      },
    })
  })

function orTell(opened: boolean) {
  if (!opened) showToast({ title: '暂时无法打开，请更新应用后再试。', duration: 2000 })
  return opened
}

/** False: the user is still where they were. */
async function open(target: Exclude<CardTarget, { kind: 'popup' }>, card: ProcessingCenterCard) {
  switch (target.kind) {
    case 'miniProgram':
      return launchPage(target.path, target._envVersion)
    case 'app':
      if (Number(target.app.type) === 1 && isInstalled(target.app)) return createMoment(target.app, card)
      return openAppOrStore(target.app)
    case 'tab':
      if (card.title === titles.indicators) storage.set('is_confirm_index', true)
      return orTell(switchTab(target.address) || navigateTo(target.address))
    case 'outside':
      return (await leaveTo(target.address)) ?? orTell(false)
    case 'page':
      return !card.button_path || orTell(navigateTo(target.address))
  }
}

const asksFirst = ({ button_name }: ProcessingCenterCard) =>
  button_name === buttons.confirm || button_name === buttons.review
const isNoteReview = ({ button_name, title }: ProcessingCenterCard) =>
  button_name === buttons.review && title === titles.noteReview
const notePage = 'packageNote/pages/noteDetail/imageText/index'

/**
 * What the button of a card does. True once the card has been dealt with. A card stays open when the
 * server refuses the press, or when the way it leads can't be gone. `work` opens the popup of a card that has one;
 * the popup finishes the card by itself. With `notes` the note that a card is about is opened first.
 */
export async function pressCard(card: ProcessingCenterCard, work: (card: ProcessingCenterCard) => void, notes = false) {
  if (isHealthReview(card)) {
    work(card)
    return false
  }
  const opensNote = notes && isNoteReview(card)
  if (opensNote) {
    if (!(await launchPage(`${notePage}?id=${parametersOf(card).experience_id ?? ''}`))) return false
  } else if (asksFirst(card)) {
    const question = { title: '提示', content: '是否确认？', confirmText: '是', cancelText: '否' }
    if (!(await showModal(question)).confirm) return false
  }
  const parameters = readObject(card.trigger_interface_parameters_button || '{}')
  if (!parameters) return false
  const accepted = report(card, parameters)
  const target = targetOf(card)
  if (target.kind === 'popup') {
    if (!popupOf(card)) orTell(false)
    else if (await accepted) work(card)
    return false
  }
  return (await open(target, card)) && (await accepted) && finish(card)
}
