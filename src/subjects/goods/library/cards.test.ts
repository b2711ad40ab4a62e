/*
 * Checks what the share cards lead to, the text copied from a post and the message that closes a
 * download. `by` stands for the sharer and `note` builds a post from a few defaults, so a case
 * states only what it depends on. Addresses are mostly compared as whole strings, so the order of
 * their query fields matters too.
 */
import { expect, it } from 'vitest'
import type { FreeActivity, GoodsNote } from '@contract/goods/library'
import { freeCard, goodsCard, noteCard, noteLink } from './cards'
import { plainText } from './notes'
import { summaryOf, type Saved } from './saving'

const by = { userId: '7', version: 2 }
/**
 * The cast lets the post lack required fields, so code that starts to read another field gets
 * undefined here without a type error.
 */
const note = (upload_type: number, more: Partial<GoodsNote> = {}) =>
  ({
    id: '5',
    title: '',
    upload_type,
    cover_sheet: 'a.jpg?x=1',
    content: { text_content: '', view_content: [] },
    ...more,
  }) as unknown as GoodsNote

it('cards lead to the goods, the post or the activity, and name who has passed them on', () => {
  // The empty name brings out the fallback title, and `version` 2 comes back as the mini program's
  // `type`.
  expect(goodsCard({ id: '3', name: '', image: 'a.jpg' }, by)).toMatchObject({
    title: '商品',
    imageUrl: 'a.jpg?imageMogr2/thumbnail/!75p',
    miniProgram: { path: '/packageShop/pages/product/product?id=3&d=7', type: 2 },
  })
  expect(noteCard(note(2), by)).toMatchObject({
    title: '体验笔记分享',
    imageUrl: 'a.jpg?x=1/imageMogr2/gravity/Center/crop/750x600',
    miniProgram: { path: '/packageB/pages/experience/videoDetail/index?id=5&elType=handelLike&d=7' },
  })
  const free = freeCard(
    { id: '1', goods_id: '2', share_img: 'b.jpg' } as FreeActivity,
    { customid: '8', join_id: '9' },
    by,
  )
  expect(free.miniProgram.path).toBe(
    '/packageActive/pages/activeDetail/freeTake/index?zero_id=1&showHelp=true&customid=8&shere_join_id=9&d=7&goodsId=2&activeType=take',
  )
})

// Kind 3 is neither pictures nor video. The chat card asks only for video and the timeline link
// only for pictures, so kind 3 lands in the other branch of both.
it.each([
  [1, 'imageText', 'imageTextIndex'],
  [2, 'videoDetail', 'videoIndex'],
  [3, 'imageText', 'videoIndex'],
])('a post of kind %i opens as %s in a chat and as %s in the timeline', (kind, inChat, inTimeline) => {
  expect(noteCard(note(kind), by).miniProgram.path).toContain(`/${inChat}/`)
  expect(noteLink(note(kind), by).href).toBe(
    `/stats/web/index.html#/pages/shop/productDetail/${inTimeline}?id=5&elType=tabDiscover`,
  )
})

it('what is copied of a post has no markup', () => {
  expect(plainText(note(1, { content: { text_content: ' <p><b>一口</b>爆汁</p> ', view_content: [] } }))).toBe(
    '一口爆汁',
  )
})

// Three outcomes with two saved leave one lost, so `ok` is false. A single 'offered' means nobody
// knows what was saved, so only failed downloads are counted, and an empty text stands for no
// message.
it.each<[Saved[], boolean, string, boolean]>([
  [['saved', 'saved'], false, '已保存2张图片', true],
  [['saved', 'unreachable', 'saved'], false, '已保存2张图片，1张失败', false],
  [['unreachable'], true, '下载失败', false],
  [['saved'], true, '视频已保存', true],
  [['offered', 'offered'], false, '', true],
  [['offered', 'unreachable'], false, '1张图片下载失败，请稍后重试', false],
])('%o saved are told once', (outcomes, isVideo, text, ok) =>
  expect(summaryOf(outcomes, isVideo)).toEqual({ text, ok }),
)
