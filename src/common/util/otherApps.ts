import { isAppInstalled, leaveTo, openUrl, systemInfo } from '@/platform/device'
import { showModal, showToast } from '@/platform/overlay'
import { shareServices, type MiniProgram, type ShareService } from '@/platform/share'
import { $config } from '../config'
import { getStoredUserInfo } from '../service/session'
import { isEmpty } from './empty'

/** Another app, as pages and the buttons of message cards describe it. */
export interface AppDescriptor {
  type?: number | string
  iosScheme?: string
  iosStoreUrl?: string
  androidPkg?: string
  androidScheme?: string
  androidMarketUrl?: string
  tencentStore?: string
}

export async function offerAppDownload(address = '') {
  const { confirm } = await showModal({
    title: '提示',
    content: '未安装目标App，是否前往下载？',
    confirmText: '去下载',
  })
  if (confirm && !openUrl(address)) showToast({ title: '无法打开下载页面，请到应用市场搜索下载' })
}

/** Opens the app, or offers the place in the phone's store where it can be had. True once the user is in the app. */
export async function openAppOrStore(app: AppDescriptor) {
  const { platform, brand } = systemInfo()
  const ios = platform === 'ios'
  if (isAppInstalled(ios ? { iosScheme: app.iosScheme } : { androidPkg: app.androidPkg })) {
    return !!(await leaveTo((ios ? app.iosScheme : app.androidScheme) ?? ''))
  } else if (ios) {
    await offerAppDownload(app.iosStoreUrl)
  } else {
    await offerAppDownload(brand.toUpperCase() === 'XIAOMI' ? app.tencentStore : app.androidMarketUrl)
  }
  return false
}

const weChatAmong = (services: ShareService[]) => services.find(({ id }) => id === 'weixin')

/** How WeChat numbers the versions of a mini program. */
const versions = { release: 0, develop: 1, trial: 2 }

/** Opens a mini program in WeChat, the goods shop when none is named. */
export async function launchWeChatMiniProgram({ id, path, type }: Partial<MiniProgram> = {}) {
  const services = await shareServices().catch((error) => console.error('获取分享服务列表失败', error))
  if (!services) return
  const weChat = weChatAmong(services)
  if (!weChat) return showToast({ title: '当前环境不支持微信操作!' })
  const program = {
    id: isEmpty(id, $config.goodsShopMiniProgramId),
    path: isEmpty(path, 'pages/index/index'),
    type: isEmpty(type, versions.release),
  }
  // Whoever turns back on the way to WeChat is where they want to be.
  await weChat.launchMiniProgram(program).catch(() => {})
}

interface MiniProgramPage {
  appId: string
  path: string
  /** "develop" or "trial"; anything else is the released version. */
  _envVersion?: string
}

async function openPage({ appId, path, _envVersion }: MiniProgramPage) {
  if (!appId) throw new Error('缺少 appId 参数')
  const weChat = weChatAmong(await shareServices().catch(() => []))
  if (!weChat) throw new Error('未检测到微信，请先安装微信')
  await weChat.launchMiniProgram({
    id: appId,
    path: `/${path.replace(/^\/+/, '')}${path.includes('?') ? '&' : '?'}d=${getStoredUserInfo().staffId ?? ''}`,
    type: versions[_envVersion as keyof typeof versions] ?? versions.release,
  })
}

interface Outcome {
  success?: () => void
  /** `cancelled`: the user turned back on the way, so there is nothing to tell them. */
  fail?: (failure: { errMsg: string; cancelled?: boolean }) => void
  complete?: () => void
}

/** Opens a page of a mini program in WeChat and tells it which partner sends the user. */
export async function navigateToMiniProgram({ success, fail, complete, ...page }: MiniProgramPage & Outcome) {
  await openPage(page).then(
    () => success?.(),
    (error: Error & { cancelled?: boolean }) => fail?.({ errMsg: error.message, cancelled: error.cancelled }),
  )
  complete?.()
}
