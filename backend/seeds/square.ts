/*
 * Fills the square with six short videos, one for each of the last six days. The file name in each
 * entry picks both the video and its cover, so the two must exist under the same name among the
 * lesson files.
 */
import { before } from '../core/clock'
import { db } from '../core/database'
import { newId } from '../core/ids'
import { lessonCover, lessonVideo } from './courses'
import { story } from './story'

const videos: [file: string, title: string, msg: string][] = [
  ['coffee', '阿宁的咖啡日记', '清晨第一杯，先闻三秒再喝。#通勤好物'],
  ['storefront', '老街探店', '开了二十年的小店，老板还记得每位客人的口味。'],
  ['camera', '手机摄影课', '同一扇窗，上午和傍晚拍出来是两种心情。'],
  ['gift', '拆箱小分队', '寄样到了！看看这次的达人礼包里有什么。'],
  ['palette', '一分钟学配色', '只用两种颜色，海报也能很好看。'],
  ['microphone', '助播的一天', '开播前的两个小时，比直播还忙。'],
]

/** The first one is the latest. */
story(() =>
  videos.forEach(([file, title, msg], at) =>
    db.insert('square_videos', {
      id: newId(),
      create_time: before(`${at + 1}d`),
      title,
      msg,
      src: lessonVideo(file),
      src_img: lessonCover(file),
    }),
  ),
)
