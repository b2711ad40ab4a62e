/*
 * Builds invitation posters, page heads and white explanation cards as SVG strings, each wrapped
 * in a Picture with its size. Texts and symbols go into `poster`, `points` or `forCustomers`; the
 * first two pass their lists to `pointRows` and grow by 112 for each entry. What comes later in a
 * string is painted over what comes earlier, so grounds stand first. Pictures exported as
 * constants are put together while the module loads: helpers and scenes have to stand above their
 * first use, and a symbol without an icon file stops the import.
 */
import { amber, blue, green, grey, orange, soft, text, white } from './colours'
import { at, box, card, coin, dot, glyph, person, phone, sheet, spark, words, type Picture } from './shapes'

/** A ground that fades from one colour into another, for the upper end of a page or for a card. */
export const fade = (width: number, height: number, from: string, to: string, over = '', radius = 0): Picture => ({
  width,
  height,
  shaded: true,
  body: `
    <linearGradient id="fade" x1="0" y1="0" x2="0" y2="1">
      <stop offset="0" stop-color="${from}"/><stop offset="1" stop-color="${to}"/>
    </linearGradient>
    ${box(0, 0, width, height, radius, 'url(#fade)')}${over}`,
})

/** A ground of the app's colour with something on it. */
const plain = (width: number, height: number, over: string): Picture => ({
  width,
  height,
  body: box(0, 0, width, height, 0, orange) + over,
})

/** The upper end of a ranking: winners on a stand. */
export const rankingHead = (height: number): Picture =>
  plain(
    750,
    height,
    `
    ${dot(640, 120, 190, soft(orange, 0.86))}
    ${glyph('trophy', soft(amber, 0.55), 530, 110, 170)}
    ${spark(480, 120, 36, soft(amber, 0.5))}${spark(690, 70, 26, white)}`,
  )

/**
 * `symbol` is an icon name for `glyph`. The two texts go into the SVG as they are, so a `<` or `&`
 * has to be written as an entity. They are not wrapped either: from 96 to the row's end at 626
 * there are 530, which holds 21 Chinese characters of `more` at size 25.
 */
interface Point {
  symbol: string
  title: string
  more: string
}

/** 626 wide; each point takes 112 of the height. */
const pointRows = (list: Point[], colour: string) =>
  list
    .map(({ symbol, title, more }, index) =>
      at(
        0,
        index * 112,
        1,
        `
    ${dot(36, 44, 36, soft(colour))}${glyph(symbol, colour, 16, 24, 40)}
    ${words(title, 96, 38, 30, text, { anchor: 'start' })}
    ${words(more, 96, 76, 25, grey, { anchor: 'start', weight: 400 })}`,
      ),
    )
    .join('')

/** A white card that explains something in a few points. */
const points = (head: string, list: Point[], colour = orange): Picture => ({
  width: 750,
  height: 148 + list.length * 112,
  body: `
    ${sheet(30, 12, 690, 124 + list.length * 112, 24)}
    ${box(62, 52, 8, 34, 4, colour)}${words(head, 86, 81, 34, text, { anchor: 'start' })}
    ${at(62, 116, 1, pointRows(list, colour))}`,
})

/** A tall picture that invites to something: a scene, the invitation, and what speaks for it. */
const poster = (head: string, more: string, scene: string, list: Point[], spare = 0): Picture =>
  plain(
    750,
    800 + list.length * 112 + spare,
    `
    ${at(195, 150, 0.6, dot(300, 300, 290, white) + scene)}
    ${words(head, 375, 600, 60, white)}${words(more, 375, 656, 30, white, { weight: 400 })}
    ${box(30, 710, 690, 50 + list.length * 112, 24, white)}
    ${at(62, 734, 1, pointRows(list, orange))}`,
  )

/** Scenes for a disc 600 wide. */
const shopScene = `
  ${at(148, 140, 3.04, person(orange))}${box(90, 400, 420, 110, 20, soft(orange, 0.5))}
  ${glyph('storefront', orange, 250, 395, 110)}${at(450, 90, 0.9, coin)}${spark(110, 130, 46, amber)}`

/**
 * The cards, 260 wide at this scale, overhang the phone on both sides: it spans 190 to 432, they
 * span 80 to 340 and 260 to 520. They come after it so that they lie on its screen.
 */
const workScene = `
  ${at(190, 70, 1.1, phone('#FFF8F3'))}${at(80, 190, 1.3, card(orange, 'package'))}
  ${at(260, 320, 1.3, card(green, 'check-circle'))}${spark(470, 120, 46, amber)}`

/**
 * Painted from back to front: the building, the two outer people, then the green one, who covers
 * their inner shoulders. `poster` and `forCustomers` both use this scene, so a change here shows
 * in several pictures.
 */
const companyScene = `
  ${glyph('buildings', soft(orange, 0.45), 130, 90, 340)}${at(70, 300, 1.7, person(blue))}
  ${at(340, 300, 1.7, person(orange, '#3B3B44'))}${at(215, 270, 1.75, person(green))}${spark(470, 90, 46, amber)}`

/**
 * The spare 160 is added below the white card: the height is 800 + 3 * 112 + 160 = 1296, while the
 * card ends at 710 + 386 = 1096, which leaves 200 of plain ground instead of the usual 40.
 */
export const merchantEntry = poster(
  '成为商家',
  '发布工作，找到合适的达人',
  shopScene,
  [
    { symbol: 'note-pencil', title: '发布工作', more: '写清要求、人数和酬劳' },
    { symbol: 'user-list', title: '挑选达人', more: '看过履历和评价再录用' },
    { symbol: 'hand-coins', title: '验收结算', more: '工作验收通过，酬劳结算给达人' },
  ],
  160,
)

export const personalEntry = poster('个人入驻', '一个人也能发布工作', workScene, [
  { symbol: 'identification-card', title: '准备身份证', more: '人像面和国徽面照片' },
  { symbol: 'note-pencil', title: '填写信息', more: '按页面提示填写资料' },
  { symbol: 'seal-check', title: '等待审核', more: '审核通过后即可发布工作' },
])

/**
 * As tall as `personalEntry`, 1136, because both have three points and no spare height; a fourth
 * point would make this one 112 taller.
 */
export const companyEntry = poster('企业入驻', '以公司名义发布工作', companyScene, [
  { symbol: 'certificate', title: '准备证照', more: '法人身份证和营业执照照片' },
  { symbol: 'note-pencil', title: '填写信息', more: '按页面提示填写资料' },
  { symbol: 'seal-check', title: '等待审核', more: '审核通过后即可发布工作' },
])

/** Its lower end leaves room for the button. */
export const bossPoster = poster(
  '成为BOSS',
  '带上团队，一起做分销',
  companyScene,
  [
    { symbol: 'user-plus', title: '邀请成员', more: '组建自己的团队' },
    { symbol: 'percent-bold', title: '提成比例', more: '团队出单，按比例拿提成' },
    { symbol: 'headset', title: '专属客服', more: '有问题随时联系' },
    { symbol: 'handshake', title: '达人招商权限', more: '把好商品交给合适的达人' },
  ],
  380,
)

/**
 * A radius of half the height makes the ends round. It is a picture of its own, not part of
 * `bossPoster`, whose ground stays free for 420 below the white card.
 */
export const bossButton: Picture = {
  width: 600,
  height: 110,
  body: `${box(0, 0, 600, 110, 55, white)}${words('立即开通', 300, 71, 42, orange)}`,
}

/** To pass on to customers. The server draws the partner's code on the white ground. */
const forCustomers = (head: string, more: string, scene: string) =>
  plain(
    750,
    1180,
    `
    ${at(195, 230, 0.6, dot(300, 300, 290, white) + scene)}
    ${words(head, 375, 120, 64, white)}${words(more, 375, 180, 30, white, { weight: 400 })}
    ${box(215, 690, 320, 340, 24, white)}${words('扫码加我微信', 375, 1012, 28, text)}
    ${words('长按识别二维码，好物和福利第一时间告诉您', 375, 1100, 26, white, { weight: 400 })}`,
  )

/**
 * These three differ in words and scene only. The white ground for the code stays at 215, 690 in
 * each, and its caption leaves about 290 of the 340 free above it.
 */
export const promotionGift = forCustomers('新人专享福利', '首次下单，好礼一起带回家', workScene)
export const promotionGoods = forCustomers('每日好物推荐', '只推荐自己用过的好东西', shopScene)
export const promotionMember = forCustomers('会员专属活动', '老朋友才有的价格', companyScene)

/**
 * The small coin comes second and so overlaps the lower left of the large one. The first line is 7
 * * 56 = 392 wide and ends at 442, short of the large coin at 500; longer words would run into it.
 */
export const subsidyHead = plain(
  750,
  520,
  `
  ${dot(600, 330, 200, soft(orange, 0.86))}${at(500, 230, 1.9, coin)}${at(430, 380, 0.9, coin)}
  ${spark(650, 180, 44, soft(amber, 0.4))}
  ${words('合伙人保底补贴', 50, 270, 56, white, { anchor: 'start' })}
  ${words('1000元', 50, 380, 84, white, { anchor: 'start' })}
  ${words('完成专员级指标后可提现', 50, 438, 28, white, { anchor: 'start', weight: 400 })}`,
)

export const subsidyRights = points('合伙人权益', [
  { symbol: 'hand-coins', title: '保底补贴', more: '完成专员级指标，可提现1000元' },
  { symbol: 'hand-heart', title: '客户服务补贴', more: '每完成一项都计入，满100分发放' },
  { symbol: 'trend-up-bold', title: '收益比例', more: '客户下单后，按比例获得收益' },
])

/**
 * Two points give a height of 148 + 2 * 112 = 372. The colour reaches the bar, the discs and the
 * symbols, but not the words.
 */
export const subsidyDuties = points(
  '合伙人责任',
  [
    { symbol: 'user-plus', title: '邀请用户', more: '邀请的用户都会计入指标' },
    { symbol: 'target', title: '完成指标', more: '开通后两个月内完成一次专员级指标' },
  ],
  blue,
)

export const subsidyQuestions = points(
  '常见问题',
  [
    { symbol: 'calendar-check', title: '什么时候发放？', more: '指标完成100分时，次月1-3号或16号发放' },
    { symbol: 'clock-countdown', title: '两个月没有完成怎么办？', more: '将自动取消合伙人相关权益' },
    { symbol: 'headset', title: '会员快到期了？', more: '请及时联系您的专属HR延长有效期' },
  ],
  green,
)

/** What a film that advertises a sample has to show. */
export const videoRules = points('带货视频要求', [
  { symbol: 'user-focus', title: '达人出镜或展示实物', more: '画面清楚，商品看得见' },
  { symbol: 'speaker-high', title: '讲清商品特点', more: '声音清楚，不夸大功效' },
  { symbol: 'shopping-cart', title: '挂上商品链接', more: '观众能直接找到商品' },
])

/** Behind the search field of the home page. */
export const homeHead = plain(
  750,
  460,
  `
  ${dot(620, 300, 190, soft(orange, 0.86))}${glyph('shopping-bag', white, 520, 200, 190)}${at(660, 190, 0.6, coin)}
  ${words('好物选得到，收益看得见', 40, 300, 38, white, { anchor: 'start' })}
  ${words('分享好物，出单有佣金', 40, 352, 26, white, { anchor: 'start', weight: 400 })}`,
)

/** It leads nowhere, so it asks for nothing. */
export const homeBanner: Picture = {
  width: 690,
  height: 200,
  body: `
  ${box(0, 0, 690, 200, 20, soft(amber, 0.4))}
  ${at(500, 66, 1.2, person(orange))}${at(405, 88, 1, person(blue, '#3B3B44'))}
  ${words('每份用心，都有收获', 36, 94, 38, text, { anchor: 'start' })}
  ${words('感谢您照顾好每一位客户', 36, 142, 26, '#8A5A1E', { anchor: 'start', weight: 400 })}`,
}
