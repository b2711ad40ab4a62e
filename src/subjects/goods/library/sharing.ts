import { askToSignIn, isSignedIn } from '@/common/service/guest'
import { systemInfo } from '@/platform/device'
import { share, type ShareContent } from '@/platform/share'
import { storage } from '@/platform/storage'
import { $http, $message, $tool, getStoredUserInfo } from '@/services'
import type { GoodsNote } from '@contract/goods/library'
import { goodsPath, noteCard, noteLink, type Sharer } from './cards'

/** Accounts that try things out open the version of the mini program that is on trial. */
const miniProgramEnvType = () => (['local', 'test'].includes(`${storage.get('environment')}`) ? 2 : 0)

export const sharer = (): Sharer => ({ userId: getStoredUserInfo().id ?? '', version: miniProgramEnvType() })

const onIos = () => systemInfo().platform === 'ios'

/** A card tells who recommends it, so guests sign in first. Whoever thinks better of it needs no notice. */
export const shareCard = async (content: ShareContent, failed = '') =>
  isSignedIn()
    ? share(content).catch(
        (error: { cancelled?: boolean }) => void (failed && !error.cancelled && $message.error(failed)),
      )
    : askToSignIn()

export const shareNote = (note: GoodsNote) => shareCard(noteCard(note, sharer(), onIos()), '分享失败')
export const shareWecom = (note: GoodsNote) => shareCard(noteLink(note, sharer(), onIos()), '分享失败')

/** What leads to goods in the shop, and tells who has recommended them. */
export const askForLink = (goodsId: string) =>
  $http.post('/qelapi/goods/getGoodsLink', { path: goodsPath(goodsId, sharer().userId).slice(1) })

export async function copyLink(goodsId: string) {
  if (!isSignedIn()) return askToSignIn()
  $message.loading('加载中...')
  const answer = await askForLink(goodsId)
    .catch(() => undefined)
    .finally($message.loaded)
  if (!answer) return $message.error('网络异常，请重试')
  if (Number(answer.status) !== 0 || !answer.data?.link) return $message.error('获取链接失败')
  await $tool.copy(answer.data.link, '链接已复制')
}
