import { installPackage, installResources, resourceVersion } from '@/platform/appPackage'
import { appVersion, openUrl, restart, systemInfo } from '@/platform/device'
import { hideLoading, showLoading, showModal, showToast } from '@/platform/overlay'
import { storage } from '@/platform/storage'
import type { AppVersionInfo } from '@contract/system'
import { $config } from '../config'
import { $http } from '../service/http'
import { markdownPopup } from './markdownPopup'
import { $cache } from './MinCache'
import { shownVersion } from './shownVersion'

declare module '@/platform/storage' {
  interface StoredValues {
    appVersion: string
    /** 1 once the user has answered the offer of a new version. */
    appUpdateDate: number
    appUpdateShow: number
  }
}
declare module '@/common/util/MinCache' {
  interface CachedValues {
    /** Versions are asked for only now and then. */
    appUpdate: boolean
    /** The version that the user doesn't want. */
    ignoreVersions: string
  }
}

const isTest = -1
const isForced = 2

/** Whether this check offers the version: what the user has declined is offered only when they ask. */
export const offers = ({ type, version }: AppVersionInfo, manual: boolean, declined: string | null) =>
  type !== 0 && (manual || (type !== isTest && version !== declined))

/** The shop that installs the app on this phone, if it has one. */
function shopAddress({ appMarketplace }: AppVersionInfo) {
  const { platform, brand } = systemInfo()
  if (platform === 'ios') return $config.appStoreUrl
  return (appMarketplace ?? '').split(',').includes(brand.toLowerCase()) ? $config.appMarketUrl : ''
}

async function update(offered: AppVersionInfo) {
  const shop = offered.hotUpdate ? '' : shopAddress(offered)
  if (shop) return void openUrl(shop)
  try {
    if (offered.hotUpdate) {
      showLoading({ title: '正在下载更新包，请稍后!', mask: true })
      await installResources(offered.apkUrl)
      hideLoading()
      showToast({ title: '热更新成功', duration: 1000 })
      setTimeout(restart, 1000)
    } else {
      showLoading({ title: '正在准备环境，请稍后!', mask: true })
      await installPackage(offered.apkUrl, (part) =>
        showLoading({ title: `正在下载${Math.floor(part * 100)}%`, mask: true }),
      )
      hideLoading()
    }
  } catch (error) {
    hideLoading()
    const reason = error instanceof Error ? error.message : ''
    showToast({ title: `${offered.hotUpdate ? '热更新失败：' : '版本更新失败:'}${reason}`, duration: 2000 })
  }
}

async function decline({ version }: AppVersionInfo) {
  const { confirm } = await showModal({
    title: '提示',
    content: `您确定要取消更新吗？\r\n\r\n取消之后该版本【${version}】将不再提示更新，后续可在【我】>【设置】>【关于我们】>【检查版本更新】功能，进行更新。`,
  })
  if (confirm) $cache.set('ignoreVersions', version)
}

/** Asks for a newer version. An automatic check says nothing when there is none. */
export async function checkAppUpdate(manual = false) {
  const version = shownVersion()
  storage.set('appVersion', version)
  const answer = await $http
    .get('/system/sysAppVersion/updateVersion', {
      app: 'qel',
      appId: systemInfo().platform === 'ios' ? 1 : 0,
      version: appVersion(),
      wgtVersion: resourceVersion(),
    })
    .catch(() => undefined)
  if (!answer?.success) return
  $cache.set('appUpdate', true, 1800)
  const offered = answer.result
  if (offers(offered, manual, $cache.get('ignoreVersions'))) {
    const note = offered.type === isTest ? '\r\n\r\n\r\n此为测试版本，您确定要更新吗？' : ''
    await markdownPopup(
      offered.description + note,
      () => void update(offered),
      () => void decline(offered),
      offered.type === isForced,
    )
  } else if (manual) showToast({ title: `已是最新版本，当前版本号：${version}`, duration: 1000 })
}
