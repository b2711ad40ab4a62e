/*
 * Forms of six tasks that takes.ts submits and has people work on. Each is a function, because its
 * dates count from the moment it is called, and each call gives a new form.
 */
import type { TaskForm } from '../../../contract/tasks/tasks'
import { answer, days, pays, step, work } from './works'

/** Smaller tasks of the sample merchant, which talents have worked on. */

export const coffee = (): TaskForm => ({
  ...work(
    1,
    '手冲咖啡教程视频',
    '拍摄一支三分钟的手冲教程，讲清楚水温和粉量。',
    [step('到花园路1号和咖啡师一起准备器具。', 'coffee'), step('拍摄三分钟的冲煮过程，讲清楚水温和粉量。', 'camera')],
    [answer('files', '上传剪辑好的教程视频。')],
  ),
  ...pays(80, 2),
  ...days(20, 40),
})

/**
 * Submitted 22 days ago, it stopped taking applications 2 days ago, while its work may go on for
 * 18 more.
 */
export const breakfast = (): TaskForm => ({
  ...work(
    2,
    '早餐店晨间图文',
    '记录清晨六点的早餐店，用照片讲故事。',
    [step('早上六点到花园路早餐店，拍下第一锅豆浆。', 'storefront'), step('和老顾客聊两句，写进文案。', 'note')],
    [answer('files', '上传至少两张照片。'), answer('text', '粘贴文案。')],
  ),
  ...pays(40, 2),
  ...days(20, 40),
})

/**
 * Submitted 18 days ago, it takes applications for another 7 days, and one of its four places is
 * still free.
 */
export const candle = (): TaskForm => ({
  ...work(
    2,
    '香薰蜡烛开箱笔记',
    '收到样品后写一篇开箱笔记，说说香味和包装。',
    [step('拆箱时拍下包装和内页。', 'gift'), step('点燃两小时后，写下香味和燃烧情况。', 'note')],
    [answer('files', '上传三张以上实拍图。'), answer('text', '粘贴笔记正文。')],
  ),
  ...pays(50, 4),
  ...days(25, 40),
})

export const scarf = (): TaskForm => ({
  ...work(
    2,
    '羊毛围巾穿搭图文',
    '用店里的围巾搭三套冬日穿搭。',
    [step('到花园路1号挑选两条围巾，拍完归还。', 'storefront'), step('室外自然光拍摄三套穿搭。', 'camera')],
    [answer('files', '上传三套穿搭照片。'), answer('text', '写下每套搭配的要点。')],
  ),
  ...pays(60, 2),
  ...days(25, 40),
})

/**
 * job_type has to stand behind the spread of "work", which would otherwise put back the usual '1'.
 */
export const market = (): TaskForm => ({
  ...work(
    4,
    '社区市集速写海报',
    '为周末市集画一张手绘风格的海报。',
    [step('用手绘风格画周末市集的海报，先和店主确认尺寸和文字。', 'palette'), step('交付可以打印的大图。')],
    [answer('files', '上传海报。')],
  ),
  ...pays(70, 2),
  ...days(25, 40),
  job_type: '4',
})

export const chair = (): TaskForm => ({
  ...work(
    1,
    '旧椅翻新短视频',
    '跟拍木工师傅翻新一把旧椅子。',
    [step('到花园路1号跟拍木工师傅拆解、打磨、上油三个过程。', 'camera'), step('剪成一分钟以内的竖屏视频。')],
    [answer('files', '上传成片的截图和视频。'), answer('link', '粘贴作品链接。')],
  ),
  ...pays(90, 2),
  ...days(20, 35),
})
