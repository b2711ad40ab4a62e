/*
 * Builds the share content for an invitation into the store's mini program. Title and picture come
 * from the settings when they are there, and the query carries the id of the user who invites.
 */
import type { ShareContent } from '@/platform/share'
import { $config } from '@/services'
import type { Sharer } from '@/subjects/goods/library/cards'
import type { OfferEntry } from '@contract/people/memberships'

/** The goods that the invitation shows. */
const invitationId = '1828033873186279425'

/** The card that makes whoever opens it sell for the user's store. */
export function invitationCard(name: string, settings: OfferEntry[], { userId, version: type }: Sharer): ShareContent {
  // The fallbacks differ: `??` replaces only a missing title, so an empty one stays empty, while
  // an empty picture address gives way to the configured picture.
  const setting = (key: string) => settings.find(({ config_key }) => config_key === key)?.config_value
  const picture = setting('wx_invite_image')
  const query = new URLSearchParams({ id: invitationId, shareUserId: userId, isShareTwo: '1' })
  return {
    provider: 'weixin',
    scene: 'WXSceneSession',
    type: 'miniProgram',
    title: `${name}${setting('wx_invite_title') ?? '邀请您关联分销'}`,
    imageUrl: picture ? `${picture}-share` : $config.invitationPicture,
    miniProgram: {
      id: $config.storeInvitationMiniProgramId,
      path: `pages/popularScience/inviteBoss?${query}`,
      type,
      webUrl: $config.goodsShopUrl,
    },
  }
}
