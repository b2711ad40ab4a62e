/*
 * Provides the actions on a ready-made post: copying its text or its goods link, saving its media
 * and forwarding it to WeCom. Each first checks what it needs and, if that is lacking, tells the
 * user or offers a way to get it. All of them report the use through one function, which hands new
 * counts to the caller's `change`. Links already fetched are kept for as long as this instance
 * lives.
 */
import { askToSignIn, isSignedIn } from '@/common/service/guest'
import { offerWay } from '@/common/service/offerWay'
import { useSubmit } from '@/common/use/useSubmit'
import { openUrl, systemInfo } from '@/platform/device'
import { hideLoading, showLoading, showModal, showToast } from '@/platform/overlay'
import { useTimers } from '@/platform/page'
import { openAppSettings } from '@/platform/permissions'
import { $config, $http, $message, $tool, getStoredUserInfo } from '@/services'
import { fetchOriginal } from '@/common/util/saveFile'
import { staffInfo } from '@/store'
import { isBoss } from '@/subjects/boss/standing'
import { saveMedia } from '@/subjects/goods/library/saving'
import { askForLink } from '@/subjects/goods/library/sharing'
import type { MomentsMaterial } from '@contract/goods/library'
import { noEnterpriseWeChat } from '@contract/partners/accounts'
import { isProduct, mediaOf, savedText } from './materials'
import { isFirstUseToday } from './uses'

const tell = (title: string) => void showToast({ title })
const offerAccount = (refusal: string) => void offerWay(refusal, '去开通', '/pages_message/activateWeChat')

/** What a user can do with ready-made posts. Each counts as a use, once a day. */
export function useMaterial(change: (item: MomentsMaterial, fields: Partial<MomentsMaterial>) => void) {
  const { after } = useTimers()
  // Links by goods id. Only a successful answer is stored, so a failed one is asked for again on
  // the next try.
  const links = new Map<string, string>()

  // Guests and materials without an id are not counted. The actions don't wait for this, so a slow
  // or failed report doesn't hold them up.
  async function reportUse(item: MomentsMaterial) {
    const { id: user_id = '' } = getStoredUserInfo()
    if (!isSignedIn() || !item.id) return
    // The check also notes the use, so it must run once per report. On a first use the shown count
    // rises by one before the server has answered.
    if (isFirstUseToday(user_id, item.id)) change(item, { used_count: Number(item.used_count || 0) + 1 })
    // A member's wage hangs on it, and the first report may have got lost or come before the membership.
    else if (!isBoss(staffInfo())) return
    const answer = await $http
      .post('/tarvoPartner/public/momentsMaterials/useCount', { id: item.id, user_id })
      .catch(() => undefined)
    // The server's count replaces the one reckoned here; after a failed request or a null result
    // the latter stays.
    if (answer?.success && answer.result !== null) change(item, { used_count: answer.result })
  }

  // The report comes after the copying, so a copy that fails is not counted as a use.
  async function copy(item: MomentsMaterial, text: string) {
    await $tool.copy(text)
    void reportUse(item)
  }

  // A product gives its promotional text, other materials the link of their official account post.
  function copyText(item: MomentsMaterial) {
    const text = isProduct(item) ? item.copywriting_text : item.official_account_link
    return text ? copy(item, text) : tell(isProduct(item) ? '暂无文案' : '暂无公众号链接')
  }

  const { submit: copyLink } = useSubmit(async (item: MomentsMaterial) => {
    const goods = item.goods?.tarvo_goods_id
    if (!goods) return tell('暂无商品链接')
    if (!isSignedIn()) return askToSignIn()
    if (!links.has(goods)) {
      const answer = await askForLink(goods).catch(() => undefined)
      // A request that failed has no status, which is read as 1 and so as a refusal. Success needs
      // both status 0 and a link.
      if (Number(answer?.status ?? 1) !== 0 || !answer?.data?.link) return tell(answer?.codemsg || '获取链接失败')
      links.set(goods, answer.data.link)
    }
    await copy(item, links.get(goods)!)
  })

  const { submit: save } = useSubmit(async (item: MomentsMaterial) => {
    const media = mediaOf(item)
    if (!media.length) return tell('暂无可下载素材')
    // Reported before any file is fetched, so the use counts even if the saving fails later.
    void reportUse(item)
    const places: (string | undefined)[] = []
    // One file after another, so that the progress can be told, as "保存中 2/5", and the places stay
    // in the order of the media.
    for (const [at, { src }] of media.entries()) {
      showLoading({ title: `保存中 ${at + 1}/${media.length}`, mask: true })
      places.push(await fetchOriginal(src).finally(hideLoading))
    }
    const outcomes = await saveMedia(places)
    // A single refusal ends the action with the question about permission; no count of saved files
    // follows.
    if (outcomes.includes('refused')) {
      const { confirm } = await showModal({ title: '提示', content: '需要您授权保存到相册的权限' })
      if (confirm) openAppSettings()
      return
    }
    // Outcomes belong to the media by their index. If any file was offered, saved files are not
    // counted and only failed downloads are mentioned.
    const lost = outcomes.filter((outcome) => outcome === 'unreachable').length
    if (!outcomes.includes('offered'))
      tell(savedText(media.map(({ isVideo }, at) => ({ isVideo, saved: outcomes[at] === 'saved' }))))
    else if (lost) tell(`${lost}个文件下载失败`)
  })

  // The store is suggested only if the app's own address could not be opened; the platform decides
  // which store.
  async function openEnterpriseWeChat() {
    if (openUrl('wxwork://')) return
    const { confirm } = await showModal({
      title: '提示',
      content: '未检测到企业微信，是否前往下载？',
      confirmText: '去下载',
    })
    if (confirm)
      openUrl(systemInfo().platform === 'ios' ? $config.enterpriseAppStoreUrl : $config.enterpriseTencentStoreUrl)
  }

  const { submit: forward } = useSubmit(async (item: MomentsMaterial) => {
    if (!isSignedIn()) return askToSignIn()
    // What goes out as `user_id` here is the `staffId`, unlike in the report of a use, which sends
    // the user's `id`.
    const { staffId: user_id } = getStoredUserInfo()
    if (!item.id) return tell('素材数据异常')
    if (!user_id) return offerAccount('未获取到企业微信账号，请先开通企业微信')
    $message.loading('创建中...')
    const answer = await $http
      .post('/tarvoPartner/public/momentsMaterials/shareToMoments', { id: item.id, user_id })
      .finally($message.loaded)
    // This refusal must be caught before the general one, because it leads to opening an account
    // and not just to a message.
    if (answer.message === noEnterpriseWeChat) return offerAccount(answer.message)
    if (!answer.success) return tell(answer.message || '转发失败，请稍后重试')
    void reportUse(item)
    tell('创建成功，请前往企业微信发布')
    // The message gets 800 ms on the screen before the other app is opened.
    after(800, () => void openEnterpriseWeChat())
  })

  return { copyText, copyLink, save, forward }
}
export type MaterialActions = ReturnType<typeof useMaterial>
