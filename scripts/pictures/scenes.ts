import { amber, blue, green, grey, line, orange, red, soft, text, white } from './colours'
import {
  at,
  box,
  card,
  coin,
  dot,
  glyph,
  greyLine,
  mark,
  person,
  phone,
  seal,
  sheet,
  spark,
  words,
  type Picture,
} from './shapes'

/** The whole screen before the app has loaded. */
export const bootPage: Picture = {
  width: 750,
  height: 1624,
  body: `
    ${box(0, 0, 750, 1624, 0, white)}
    ${dot(375, 2560, 1300, soft(orange, 0.07))}
    ${at(285, 560, 1.8, mark)}
    ${words('Tarvo合伙', 375, 840, 64, text)}`,
}

/** The scene is drawn 600 wide and high; the lower end of the screen stays free for the dots and the button. */
const guide = (colour: string, title: string, more: string, scene: string): Picture => ({
  width: 750,
  height: 1624,
  body: `
    ${box(0, 0, 750, 1624, 0, white)}
    ${words(title, 375, 350, 64, text)}
    ${words(more, 375, 420, 32, grey, { weight: 400 })}
    ${at(25, 500, 700 / 600, dot(300, 300, 290, soft(colour, 0.14)) + scene)}`,
})

/** Find paid side jobs. */
export const guideFind = guide(
  orange,
  '找到适合自己的工作',
  '要求和酬劳都写得清清楚楚',
  `
  ${at(180, 70, 1.1, phone('#FFF8F3'))}
  ${box(210, 135, 182, 34, 17, white)}${glyph('magnifying-glass-bold', grey, 222, 142, 20)}
  ${at(70, 196, 1.3, card(orange, 'package'))}
  ${at(270, 304, 1.3, card(blue, 'video-camera'))}
  ${at(70, 412, 1.3, card(green, 'pencil-simple-line'))}
  ${spark(490, 110, 46, amber)}${spark(76, 110, 30, orange)}`,
)

/** Do them and be paid. */
export const guidePaid = guide(
  amber,
  '完成工作，拿到酬劳',
  '每一笔收入都有记录',
  `
  ${at(148, 92, 3.04, person(orange))}
  ${at(450, 60, 1.1, coin)}${at(500, 220, 0.7, coin)}${at(50, 110, 0.8, coin)}
  ${sheet(70, 384, 460, 156, 30)}
  ${at(98, 415, 0.94, seal('check-bold', green))}
  ${words('已到账', 212, 454, 34, text, { anchor: 'start' })}${greyLine(212, 480, 100)}
  ${words('+88.00', 504, 478, 46, red, { anchor: 'end' })}`,
)

/** Grow with partners. */
export const guideGrow = guide(
  green,
  '和伙伴一起成长',
  '邀请伙伴，照顾客户，收益更长久',
  `
  ${at(92, 264, 1.12, person(blue))}${at(244, 174, 1.12, person(green, '#3B3B44'))}${at(396, 84, 1.12, person(amber))}
  ${box(80, 390, 136, 110, 14, soft(orange, 0.4))}${box(232, 300, 136, 200, 14, soft(orange, 0.7))}
  ${box(384, 210, 136, 290, 14, orange)}
  ${glyph('heart', white, 122, 416, 52)}${glyph('handshake', white, 268, 346, 64)}
  ${glyph('trend-up-bold', white, 420, 262, 64)}
  ${box(50, 494, 500, 14, 7, text)}
  ${spark(306, 70, 46, amber)}${spark(110, 170, 32, green)}`,
)

/** What stands in place of an empty list: a blank sheet on pale ground, with the symbol of what is missing. */
export const empty = (symbol: string, size = 300): Picture => ({
  width: size,
  height: size,
  body: at(
    0,
    0,
    size / 300,
    `
    ${dot(150, 146, 116, soft(orange, 0.1))}
    ${box(84, 62, 132, 170, 18, soft(orange, 0.28))}
    ${box(92, 54, 132, 170, 18, white)}
    ${box(112, 82, 64, 12, 6, soft(orange, 0.5))}${box(112, 108, 92, 10, 5, line)}${box(112, 130, 74, 10, 5, line)}
    ${dot(204, 198, 42, white)}${dot(204, 198, 35, orange)}${glyph(symbol, white, 184, 178, 40)}
    ${spark(48, 70, 24, soft(orange, 0.45))}${spark(242, 96, 18, amber)}`,
  ),
})

/** The outcome of something that was handed in. */
export const outcome = (symbol: string, colour: string, size = 300): Picture => ({
  width: size,
  height: size,
  body: at(
    0,
    0,
    size / 300,
    `
    ${dot(150, 150, 118, soft(colour, 0.1))}${dot(150, 150, 92, soft(colour, 0.22))}
    ${dot(150, 150, 66, colour)}${glyph(symbol, white, 112, 112, 76)}
    ${spark(34, 62, 30, soft(colour, 0.6))}${spark(246, 84, 22, amber)}
    ${dot(58, 226, 8, amber)}${dot(246, 214, 6, colour)}`,
  ),
})

/** The lamp that stands on the upper edge of a notice card. */
export const noticeTop: Picture = {
  width: 160,
  height: 112,
  body: `
    ${dot(80, 56, 56, white)}${dot(80, 56, 46, orange)}${glyph('bell-simple-ringing', white, 51, 27, 58)}
    ${spark(6, 34, 22, amber)}${spark(134, 22, 18, soft(orange, 0.6))}`,
}

export const noticeLeft: Picture = {
  width: 48,
  height: 96,
  body: `${dot(16, 30, 16, amber)}${dot(30, 62, 9, soft(orange, 0.5))}${dot(12, 78, 5, orange)}`,
}

export const noticeRight: Picture = {
  width: 64,
  height: 64,
  body: `${dot(36, 28, 22, soft(orange, 0.5))}${dot(14, 48, 8, amber)}`,
}

/** A card with the app's mark, which leaves its right side to a message. */
export const messageBanner: Picture = {
  width: 690,
  height: 160,
  body: `
    <rect x="8" y="8" width="674" height="148" rx="30" opacity="0.05"/>
    <rect x="10" y="8" width="670" height="143" rx="27" opacity="0.07"/>
    ${box(12, 6, 666, 140, 24, white)}
    ${at(26, 32, 0.42, mark)}`,
}

/** A certificate that hangs in the office. */
export const certificate = (name: string): Picture => ({
  width: 750,
  height: 530,
  body: `
    ${box(0, 0, 750, 530, 0, '#FFFDF8')}
    <rect x="22" y="22" width="706" height="486" rx="8" fill="none" stroke="${amber}" stroke-width="8"/>
    <rect x="38" y="38" width="674" height="454" rx="4" fill="none" stroke="${soft(amber, 0.6)}" stroke-width="2"/>
    ${glyph('seal-check', red, 339, 62, 72)}${words(name, 375, 196, name.length > 6 ? 42 : 54, text)}
    ${[240, 286, 332, 378]
      .map(
        (y, index) => `
      ${box(100, y, 120, 14, 7, soft(text, 0.35))}${box(244, y, 400 - index * 50, 14, 7, line)}`,
      )
      .join('')}
    ${words('样本', 600, 440, 40, soft(red, 0.7))}`,
})

/** What is to be photographed, drawn as the card or paper that it is. */
export const paper = (symbol: string, label: string): Picture => ({
  width: 320,
  height: 204,
  body: `
    ${box(0, 0, 320, 204, 16, soft(orange, 0.1))}${sheet(24, 22, 272, 160, 14)}
    ${glyph(symbol, soft(orange, 0.55), 200, 56, 76)}
    ${box(46, 52, 64, 12, 6, soft(orange, 0.5))}${greyLine(46, 80, 130)}${greyLine(46, 104, 110)}
    ${words(label, 46, 158, 22, grey, { anchor: 'start', weight: 400 })}`,
})

/** An envelope with news for everybody. */
export const envelope: Picture = {
  width: 480,
  height: 400,
  body: `
    ${sheet(70, 20, 340, 240, 16)}${words('公告', 240, 92, 46, orange)}
    ${greyLine(130, 126, 220)}${greyLine(130, 156, 180)}
    <path d="M20 150L240 300 460 150V360a24 24 0 0 1-24 24H44a24 24 0 0 1-24-24z" fill="${orange}"/>
    <path d="M26 376L200 262q40-26 80 0l174 114a24 24 0 0 1-18 8H44a24 24 0 0 1-18-8z" fill="${soft(orange, 0.8)}"/>
    ${dot(240, 290, 30, amber)}${glyph('star', white, 222, 271, 36)}`,
}

export const letterPaper: Picture = {
  width: 620,
  height: 860,
  body: `
    ${box(0, 0, 620, 860, 28, orange)}${box(14, 14, 592, 832, 20, '#FFFCF8')}
    ${glyph('megaphone-simple', orange, 280, 38, 60)}
    ${box(150, 66, 100, 4, 2, soft(orange, 0.5))}${box(370, 66, 100, 4, 2, soft(orange, 0.5))}`,
}

/** What locked earnings would look like, with a button where they can be unlocked. */
export const lockedEarnings = (colour: string, call = ''): Picture => ({
  width: 690,
  height: call ? 220 : 144,
  body: `
    ${box(0, 0, 690, call ? 220 : 144, 20, soft(colour, 0.1))}
    ${['客户服务补贴', '组员培养补贴', '部门业绩补贴']
      .map(
        (name, index) => `
      ${words('￥***', 118 + index * 227, 72, 34, soft(colour, 0.7))}
      ${words(name, 118 + index * 227, 112, 24, grey, { weight: 400 })}`,
      )
      .join('')}
    ${call && box(215, 142, 260, 56, 28, colour) + words(call, 345, 180, 28, white)}`,
})

/** The example of a screenshot that shows how many friends someone has. */
export const friendsScreenshot: Picture = {
  width: 360,
  height: 640,
  body: `
    ${box(0, 0, 360, 640, 0, '#EDEDED')}${words('通讯录', 180, 56, 26, text)}
    ${[0, 1, 2, 3, 4]
      .map((row) =>
        at(
          0,
          90 + row * 88,
          1,
          `
      ${box(0, 0, 360, 86, 0, white)}${box(22, 15, 56, 56, 10, '#D9D9DD')}${box(98, 34, 120, 16, 8, '#D9D9DD')}`,
        ),
      )
      .join('')}
    ${words('1024 个朋友', 180, 576, 26, grey, { weight: 400 })}
    <rect x="86" y="542" width="188" height="52" rx="10" fill="none" stroke="${red}" stroke-width="5"/>`,
}

/** The example of a chat in which somebody lets their video be used. */
export const chatScreenshot = (question: string, answer: string): Picture => ({
  width: 360,
  height: 640,
  body: `
    ${box(0, 0, 360, 640, 0, '#EDEDED')}${words('达人', 180, 56, 26, text)}
    ${dot(48, 150, 24, soft(orange, 0.5))}${box(84, 122, 258, 58, 10, white)}${words(question, 213, 159, 21, text, { weight: 400 })}
    ${dot(312, 250, 24, soft(blue, 0.5))}${box(92, 222, 184, 58, 10, '#95EC69')}${words(answer, 184, 259, 21, text, { weight: 400 })}
    <rect x="76" y="112" width="274" height="78" rx="12" fill="none" stroke="${red}" stroke-width="4"/>`,
})

/** A card from which somebody reads while they film. */
export const handCard = (heading: string, lines: string[]): Picture => ({
  width: 690,
  height: 460,
  body: `
    ${box(0, 0, 690, 460, 28, soft(orange, 0.14))}${box(30, 30, 630, 400, 20, white)}
    ${words(heading, 345, 120, 48, orange)}
    ${lines.map((line, row) => dot(190, 194 + row * 76, 8, orange) + words(line, 345, 206 + row * 76, 34, text, { weight: 400 })).join('')}`,
})

/** A talent's level: the plant grows with it. */
export const levelCard = (number: number, plant: string, colour: string): Picture => ({
  width: 560,
  height: 280,
  body: `
    <clipPath id="card"><rect width="560" height="280" rx="28"/></clipPath>
    <g clip-path="url(#card)">${box(0, 0, 560, 280, 0, colour)}${dot(440, 150, 190, soft(colour, 0.82))}</g>
    ${box(320, 218, 200, 12, 6, soft(colour, 0.4))}${glyph(plant, white, 345, 74, 150)}
    ${words(`L${number}`, 48, 150, 96, white, { anchor: 'start' })}
    ${words('种草等级', 50, 204, 30, white, { anchor: 'start', weight: 400 })}`,
})

/** The ground of a day in the sign-in calendar: an opened packet that leaves room for two lines. */
export const signedDay = (paper: string, flap: string): Picture => ({
  width: 88,
  height: 108,
  body: `
    ${box(0, 0, 88, 108, 12, paper)}
    <path d="M0 12A12 12 0 0 1 12 0h64a12 12 0 0 1 12 12v4Q44 36 0 16z" fill="${flap}"/>`,
})

export const tenfoldTitle: Picture = {
  width: 380,
  height: 72,
  body: words('收益翻10倍', 190, 54, 54, white),
}

/** A gift for newcomers. */
export const giftHead: Picture = {
  width: 690,
  height: 300,
  body: `
    ${dot(345, 160, 138, soft(red, 0.14))}${glyph('gift', red, 255, 66, 180)}
    ${at(130, 120, 0.8, coin)}${at(490, 80, 0.9, coin)}${spark(110, 70, 40, amber)}${spark(580, 200, 32, orange)}`,
}
