import { before } from '../core/clock'
import { db } from '../core/database'
import { newId } from '../core/ids'
import { story } from './story'

/** By kind of work and level. */
const courses: [title: string, kind: number, level: number][] = [
  ['第一次探店该怎么拍', 1, 0],
  ['三步写好一篇图文笔记', 1, 0],
  ['用手机拍出干净的画面', 1, 1],
  ['短片分镜入门', 1, 2],
  ['到店服务的基本礼仪', 2, 0],
  ['直播助播的工作流程', 2, 1],
  ['怎样和陌生顾客开口', 3, 0],
  ['海报排版的五个常见错误', 4, 1],
]

story(() =>
  courses.forEach(([title, course_stage_value, course_level]) =>
    db.insert('courses', { id: newId(), create_time: before('150d'), title, course_stage_value, course_level }),
  ),
)
