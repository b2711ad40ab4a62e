import { grey, orange } from './colours'
import { fileKindPictures } from './fileKinds'
import { icon } from './icons'
import {
  bootPage, empty, guideFind, guideGrow, guidePaid, messageBanner, noticeLeft, noticeRight, noticeTop,
} from './scenes'
import type { Picture } from './shapes'

/** Every picture of the app, by its file. Draw them with `npm run pictures`. */
export const pictures: Record<string, Picture> = {
  'static/images/login/boot-page.png': bootPage,

  'static/images/guidePage/guide_01.png': guideFind,
  'static/images/guidePage/guide_02.png': guidePaid,
  'static/images/guidePage/guide_03.png': guideGrow,

  // The tab bar: a page's icon, and the same while the page is open.
  'static/images/tabBar/homen.png': icon('house-simple-bold', grey, 40),
  'static/images/tabBar/homeyTwo.png': icon('house-simple', orange, 40),
  'static/images/tabBar/taskn.png': icon('users-three-bold', grey, 40),
  'static/images/tabBar/taskTwo.png': icon('users-three', orange, 40),
  'static/images/tabBar/msg.png': icon('chat-circle-text-bold', grey, 48),
  'static/images/tabBar/msg-active.png': icon('chat-circle-text', orange, 48),
  'static/images/tabBar/bossn.png': icon('chart-bar-bold', grey, 40),
  'static/images/tabBar/bossnTwo.png': icon('chart-bar', orange, 40),
  'static/images/tabBar/myn.png': icon('user-bold', grey, 40),
  'static/images/tabBar/myyTwo.png': icon('user', orange, 40),

  'static/images/common/tipsTop.png': noticeTop,
  'static/images/common/tipsLeft.png': noticeLeft,
  'static/images/common/tipsRight.png': noticeRight,
  'static/images/pages_task/no_data_yet.png': empty('magnifying-glass-bold'),
  'static/images/ceshi.png': messageBanner,

  ...fileKindPictures,
}
