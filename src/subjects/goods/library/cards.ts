/*
 * Builds the content that is handed to WeChat when somebody passes on goods, a post or an
 * activity. Each builder picks a title, a picture and a path, and `card` wraps them in the common
 * mini program form. `noteLink` starts from the same form and turns it into a web link. Nothing
 * here sends or stores anything; the sharer comes in as an argument, and the user id goes into
 * each mini program path as `d`.
 */
import { appendImageProcessing } from '@/common/util/fileAddress'
import type { ShareContent } from '@/platform/share'
import { $config } from '@/services'
import {
  noteKinds,
  type FreeActivity,
  type GoodsNote,
  type RechargeActivity,
  type ThreePeopleActivity,
} from '@contract/goods/library'

/** The cards by which users recommend goods in WeChat. `d` says who has passed them on. */

export interface Sharer {
  userId: string
  /** The version of the mini program: 0 the released one, 2 the one on trial. */
  version: number
}

/**
 * With `miniProgram` required, callers can read its path without a check.
 */
type Card = ShareContent & Required<Pick<ShareContent, 'miniProgram'>>

/**
 * URLSearchParams escapes the values and keeps the order of the fields: id 3 and d 7 become
 * `?id=3&d=7`. An undefined value would be written out as the word "undefined", so fill in
 * fallbacks beforehand.
 */
const query = (path: string, fields: Record<string, string>) => `${path}?${new URLSearchParams(fields)}`

/** Where the goods shop's mini program shows goods. */
export const goodsPath = (id: string, d: string) => query('/packageShop/pages/product/product', { id, d })

const card = (title: string, imageUrl: string, path: string, { version: type }: Sharer): Card => ({
  provider: 'weixin',
  scene: 'WXSceneSession',
  type: 'miniProgram',
  title,
  imageUrl,
  miniProgram: { id: $config.goodsShopMiniProgramId, path, type, webUrl: $config.goodsShopUrl },
})

/**
 * An empty picture stays empty, since processing instructions alone would not make an address.
 */
const smaller = (picture: string) => picture && appendImageProcessing(picture, 'imageMogr2/thumbnail/!75p')

export const goodsCard = (goods: { id: string; name: string; image: string }, by: Sharer) =>
  card(goods.name || '商品', smaller(goods.image), goodsPath(goods.id, by.userId), by)

const noteTitle = ({ title }: GoodsNote) => title || '体验笔记分享'
/**
 * The instructions are joined to any query already there: `a.jpg?x=1` becomes
 * `a.jpg?x=1/imageMogr2/...`. iOS gets a larger crop in AVIF.
 */
const noteCover = ({ cover_sheet: cover }: GoodsNote, onIos: boolean) =>
  cover &&
  appendImageProcessing(
    cover,
    onIos ? 'imageMogr2/format/avif/gravity/Center/crop/1080x864' : 'imageMogr2/gravity/Center/crop/750x600',
  )

export function noteCard(note: GoodsNote, by: Sharer, onIos = false) {
  const page = note.upload_type === noteKinds.video ? 'videoDetail' : 'imageText'
  const path = query(`/packageB/pages/experience/${page}/index`, { id: note.id, elType: 'handelLike', d: by.userId })
  return card(noteTitle(note), noteCover(note, onIos), path, by)
}

/** For the timeline, where a web page opens. */
export function noteLink(note: GoodsNote, by: Sharer, onIos = false): ShareContent {
  // This asks for pictures where `noteCard` asks for video, so a post of any other kind opens as a
  // video here but as pictures in a chat.
  const page = note.upload_type === noteKinds.pictures ? 'imageTextIndex' : 'videoIndex'
  // The query stands behind the `#`, so it is for the page's own router and is not sent to the
  // server. The path has no leading slash because `href` adds one.
  const path = query(`web/index.html#/pages/shop/productDetail/${page}`, { id: note.id, elType: 'tabDiscover' })
  const { miniProgram, ...rest } = card(noteTitle(note), noteCover(note, onIos), path, by)
  // `scene` and `type` must follow the spread, or the chat values from `card` would win.
  return { ...rest, scene: 'WXSceneTimeline', type: 'web', href: `${$config.apiUrlTQ}/${path}`, miniProgram }
}

export const rechargeCard = ({ image, goods_id }: RechargeActivity, by: Sharer) =>
  card('充值更划算，商品免费拿', smaller(image), goodsPath(goods_id, by.userId), by)

/**
 * Without a gift or its name the title simply ends after the fixed words.
 */
export const threePeopleCard = ({ image, goods_id, gift_goods_info: gift }: ThreePeopleActivity, by: Sharer) =>
  card(`一人买，两人送购买后可赠送2位好友${gift?.suite_name ?? ''}`, smaller(image), goodsPath(goods_id, by.userId), by)

export function freeCard(
  { id, goods_id, share_img }: FreeActivity,
  rule: { customid: string; join_id: string },
  by: Sharer,
) {
  const fields = { zero_id: id, showHelp: 'true', customid: rule.customid, shere_join_id: rule.join_id }
  const path = query('/packageActive/pages/activeDetail/freeTake/index', {
    ...fields,
    d: by.userId,
    goodsId: goods_id,
    activeType: 'take',
  })
  // Unlike the other activity cards, this one passes its picture on unshrunk.
  return card('零元好礼，免费领取', share_img, path, by)
}
