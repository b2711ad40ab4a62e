import { amber, blue, green, grey, line, orange, red, soft, text, white } from './colours'
import { at, box, card, coin, dot, glyph, greyLine, mark, person, phone, seal, sheet, words, type Picture } from './shapes'

const spark = (x: number, y: number, size: number, colour: string) => glyph('star-four', colour, x, y, size)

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
export const guideFind = guide(orange, '找一份靠谱的副业', '工作真实，报酬写得清楚', `
  ${at(180, 70, 1.1, phone('#FFF8F3'))}
  ${box(210, 135, 182, 34, 17, white)}${glyph('magnifying-glass-bold', grey, 222, 142, 20)}
  ${at(70, 196, 1.3, card(orange, 'package'))}
  ${at(270, 304, 1.3, card(blue, 'video-camera'))}
  ${at(70, 412, 1.3, card(green, 'pencil-simple-line'))}
  ${spark(490, 110, 46, amber)}${spark(76, 110, 30, orange)}`)

/** Do them and be paid. */
export const guidePaid = guide(amber, '完成工作，拿到报酬', '每一笔收入都有记录，随时提现', `
  ${at(148, 92, 3.04, person(orange))}
  ${at(450, 60, 1.1, coin)}${at(500, 220, 0.7, coin)}${at(50, 110, 0.8, coin)}
  ${sheet(70, 384, 460, 156, 30)}
  ${at(98, 415, 0.94, seal('check-bold', green))}
  ${words('已到账', 212, 454, 34, text, { anchor: 'start' })}${greyLine(212, 480, 100)}
  ${words('+88.00', 504, 478, 46, red, { anchor: 'end' })}`)

/** Grow with partners. */
export const guideGrow = guide(green, '和伙伴一起成长', '邀请伙伴，照顾客户，收益更长久', `
  ${at(92, 264, 1.12, person(blue))}${at(244, 174, 1.12, person(green, '#3B3B44'))}${at(396, 84, 1.12, person(amber))}
  ${box(80, 390, 136, 110, 14, soft(orange, 0.4))}${box(232, 300, 136, 200, 14, soft(orange, 0.7))}
  ${box(384, 210, 136, 290, 14, orange)}
  ${glyph('heart', white, 122, 416, 52)}${glyph('handshake', white, 268, 346, 64)}${glyph('trend-up-bold', white, 420, 262, 64)}
  ${box(50, 494, 500, 14, 7, text)}
  ${spark(306, 70, 46, amber)}${spark(110, 170, 32, green)}`)

/** What stands in place of an empty list: a blank sheet on pale ground, with the symbol of what is missing. */
export const empty = (symbol: string, size = 300): Picture => ({
  width: size,
  height: size,
  body: at(0, 0, size / 300, `
    ${dot(150, 146, 116, soft(orange, 0.1))}
    ${box(84, 62, 132, 170, 18, soft(orange, 0.28))}
    ${box(92, 54, 132, 170, 18, white)}
    ${box(112, 82, 64, 12, 6, soft(orange, 0.5))}${box(112, 108, 92, 10, 5, line)}${box(112, 130, 74, 10, 5, line)}
    ${dot(204, 198, 42, white)}${dot(204, 198, 35, orange)}${glyph(symbol, white, 184, 178, 40)}
    ${spark(48, 70, 24, soft(orange, 0.45))}${spark(242, 96, 18, amber)}`),
})

/** The outcome of something that was handed in. */
export const outcome = (symbol: string, colour: string, size = 300): Picture => ({
  width: size,
  height: size,
  body: at(0, 0, size / 300, `
    ${dot(150, 150, 118, soft(colour, 0.1))}${dot(150, 150, 92, soft(colour, 0.22))}
    ${dot(150, 150, 66, colour)}${glyph(symbol, white, 112, 112, 76)}
    ${spark(34, 62, 30, soft(colour, 0.6))}${spark(246, 84, 22, amber)}${dot(58, 226, 8, amber)}${dot(246, 214, 6, colour)}`),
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
