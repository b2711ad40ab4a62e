/*
 * Gives a page its sharing actions and the user's partner level. Each action takes the identity
 * from `sharer()` when it runs, then opens a share card, a poster or the mini program. Activities
 * go through `useSubmit`, so `busy` tells about them alone and not about goods or posters.
 */
import { ref } from 'vue'
import { fetchStaffInfo } from '@/common/service/partnerApi'
import { useSubmit } from '@/common/use/useSubmit'
import { launchWeChatMiniProgram } from '@/common/util/otherApps'
import { openPoster } from '@/components/poster'
import { $http, $message, getStoredUserInfo } from '@/services'
import { freeCard, goodsCard, goodsPath, rechargeCard, threePeopleCard } from '@/subjects/goods/library/cards'
import { shareCard, sharer } from '@/subjects/goods/library/sharing'
import type { GoodsActivities, StoreGoods } from '@contract/goods/library'
import type { ActivityKind } from './activities'
import { posterOf } from './poster'

/** Partners pass on goods, their activities and a poster of them; others only read. */
export function useSharing() {
  const userLevel = ref(0)
  // Settles without a value even when the request fails, so it can be awaited without a catch; the
  // level then stays 0, as it does for an answer whose code isn't 200.
  const isLevelKnown = fetchStaffInfo({ code: 'STAFF', id: getStoredUserInfo().staffId })
    .then(({ code, result }) => void (userLevel.value = code === 200 ? Number(result?.user_level) || 0 : 0))
    .catch(() => {})

  const { busy, submit: shareActivity } = useSubmit(
    async (kind: ActivityKind, { zeroInfo, recharge, threepeopleInfo }: GoodsActivities) => {
      if (kind === 'recharge') return shareCard(rechargeCard(recharge!, sharer()))
      if (kind === 'threepeopleInfo') return shareCard(threePeopleCard(threepeopleInfo!, sharer()))
      // Only the free activity needs the server first: the rule is saved for this user, and the
      // `data` of the answer goes into the card. Without a status of 0 nothing is shared.
      const { userId } = sharer()
      const { status, codemsg, data } = await $http.post('/qelapi/zero/sharaSaveRule', {
        zero_id: zeroInfo!.id,
        qel_service_customer_id: userId,
      })
      return Number(status) === 0 ? shareCard(freeCard(zeroInfo!, data, sharer())) : $message.error(codemsg)
    },
  )

  const shareGoods = ({ goods_id: id, goods_name: name, image }: StoreGoods) =>
    shareCard(goodsCard({ id, name, image }, sharer()))

  async function shareMaterial(goods: StoreGoods) {
    // A failed request and an answer without an image end alike, in the one message below.
    const answer = await $http
      .post('/qelapi/goods/createGoodsCode', { goods_id: goods.goods_id, talent_id: sharer().userId })
      .catch(() => undefined)
    const code = answer?.data?.image
    return code ? openPoster(posterOf(goods, code)) : $message.error('二维码获取失败，请稍后重试')
  }

  const launch = (path: string) => launchWeChatMiniProgram({ path, type: sharer().version })

  return {
    userLevel,
    isLevelKnown,
    busy,
    shareActivity,
    shareGoods,
    shareMaterial,
    openGoods: (id: string) => launch(goodsPath(id, sharer().userId)),
    openMore: (path: string) => launch(`${path}?d=${sharer().userId}`),
  }
}
