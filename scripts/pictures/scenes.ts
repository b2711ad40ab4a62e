import { amber, blue, green, grey, line, orange, red, soft, text, white } from './colours'
import { at, box, card, coin, dot, glyph, greyLine, mark, person, phone, seal, words, type Picture } from './shapes'

const spark = (x: number, y: number, size: number, colour: string) => glyph('star-four', colour, x, y, size)

/** The whole screen before the app has loaded. */
export const bootPage: Picture = {
  width: 750,
  height: 1624,
  colours: 16,
  body: `
    ${box(0, 0, 750, 1624, 0, white)}
    ${at(285, 560, 1.8, mark)}
    ${words('Tarvo合伙', 375, 836, 60, text)}`,
}

const guide = (colour: string, title: string, more: string, scene: string): Picture => ({
  width: 750,
  height: 1624,
  colours: 48,
  body: `
    ${box(0, 0, 750, 1624, 0, white)}
    ${words(title, 375, 330, 56, text)}
    ${words(more, 375, 396, 30, grey, { weight: 400 })}
    ${dot(375, 790, 290, soft(colour, 0.12))}
    ${scene}`,
})

/** Find paid side jobs. */
export const guideFind = guide(orange, '找一份靠谱的副业', '工作真实，报酬写得清楚', `
  ${at(255, 560, 1.1, phone('#FFF4EC'))}
  ${box(285, 625, 182, 34, 17, white)}${glyph('magnifying-glass-bold', grey, 298, 632, 20)}
  ${at(175, 690, 1.25, card(orange, 'package'))}
  ${at(320, 800, 1.25, card(blue, 'video-camera'))}
  ${at(175, 910, 1.25, card(green, 'pencil-simple-line'))}
  ${spark(560, 600, 44, amber)}${spark(150, 600, 28, orange)}`)

/** Do them and be paid. */
export const guidePaid = guide(amber, '完成工作，拿到报酬', '每一笔收入都有记录，随时提现', `
  ${at(215, 640, 3.2, person(orange))}
  ${at(505, 590, 1.1, coin)}${at(585, 740, 0.7, coin)}${at(120, 620, 0.75, coin)}
  ${box(165, 905, 420, 150, 28, white)}
  ${at(195, 935, 0.9, seal('check-bold', green))}
  ${words('已到账', 310, 973, 30, text, { anchor: 'start' })}${greyLine(310, 998, 130)}
  ${words('+88.00', 555, 995, 40, red, { anchor: 'end' })}`)

/** Grow with partners. */
export const guideGrow = guide(green, '和伙伴一起成长', '邀请伙伴，照顾客户，收益更长久', `
  ${box(205, 860, 90, 150, 18, soft(orange, 0.35))}${box(330, 780, 90, 230, 18, soft(orange, 0.6))}
  ${box(455, 690, 90, 320, 18, orange)}
  ${at(203, 752, 0.94, person(blue))}${at(328, 672, 0.94, person(green, '#3B3B44'))}${at(453, 582, 0.94, person(amber))}
  ${box(145, 1004, 460, 12, 6, soft(text, 0.85))}
  ${spark(590, 570, 44, amber)}${spark(170, 650, 32, green)}`)

/** What stands in place of an empty list: a blank sheet on pale ground, with the symbol of what is missing. */
export const empty = (symbol: string, size = 300): Picture => ({
  width: size,
  height: size,
  colours: 32,
  body: at(0, 0, size / 300, `
    <ellipse cx="150" cy="256" rx="112" ry="16" fill="${soft(text, 0.07)}"/>
    ${dot(150, 138, 108, soft(orange, 0.1))}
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
  colours: 32,
  body: at(0, 0, size / 300, `
    ${dot(150, 150, 118, soft(colour, 0.1))}${dot(150, 150, 92, soft(colour, 0.22))}
    ${dot(150, 150, 66, colour)}${glyph(symbol, white, 112, 112, 76)}
    ${spark(34, 62, 30, soft(colour, 0.6))}${spark(246, 84, 22, amber)}${dot(58, 226, 8, amber)}${dot(246, 214, 6, colour)}`),
})

/** The lamp that stands on the upper edge of a notice card. */
export const noticeTop: Picture = {
  width: 160,
  height: 112,
  colours: 32,
  body: `
    ${dot(80, 56, 56, white)}${dot(80, 56, 46, orange)}${glyph('bell-simple-ringing', white, 51, 27, 58)}
    ${spark(6, 34, 22, amber)}${spark(134, 22, 18, soft(orange, 0.6))}`,
}

export const noticeLeft: Picture = {
  width: 48,
  height: 96,
  colours: 24,
  body: `${dot(16, 30, 16, amber)}${dot(30, 62, 9, soft(orange, 0.5))}${dot(12, 78, 5, orange)}`,
}

export const noticeRight: Picture = {
  width: 64,
  height: 64,
  colours: 24,
  body: `${dot(36, 28, 22, soft(orange, 0.5))}${dot(14, 48, 8, amber)}`,
}

/** A card with the app's mark, which leaves its right side to a message. */
export const messageBanner: Picture = {
  width: 690,
  height: 160,
  colours: 48,
  body: `
    <filter id="shadow" x="-5%" y="-20%" width="110%" height="150%">
      <feDropShadow dx="0" dy="4" stdDeviation="5" flood-color="#000" flood-opacity="0.14"/>
    </filter>
    <rect x="12" y="8" width="666" height="138" rx="24" fill="${white}" filter="url(#shadow)"/>
    ${at(26, 32, 0.42, mark)}`,
}
