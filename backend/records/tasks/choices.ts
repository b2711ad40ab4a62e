/*
 * Registers the option lists under their dictionary names as soon as the module is loaded, and
 * answers one request for the levels of work. A list comes as full records built by `type`, as
 * records with a value and a text, or as bare texts.
 */
import { endpoint } from '../../core/endpoint'
import { dictionary } from '../system/dictionaries'

/** What merchants choose from when they describe a task. */

const picture = (name: string) => `/static/images/pages_createtask/types/${name}.png`
/**
 * The picture's address travels in `code` and an inline style in `sign`: 'video' with '#FF6800'
 * gives `/static/images/pages_createtask/types/video.png` and `background: #FF6800`.
 */
const type = (value: number, text: string, name: string, colour: string) => ({
  value,
  text,
  code: picture(name),
  sign: `background: ${colour}`,
})

/** A name of two parts is written on two lines. */
dictionary('dict_jfrw_task_type', [
  type(1, '短视频/拍摄', 'video', '#FF6800'),
  type(2, '图文/笔记', 'note', '#F9AA43'),
  type(3, '直播/助播', 'live', '#F94343'),
  type(4, '设计/海报', 'design', '#478BFF'),
  type(5, '推广/邀请', 'invitation', '#36C93A'),
  type(6, '探店/体验', 'visit', '#FF6800'),
  type(11, '商品/种草', 'promotion', '#F94343'),
  type(12, '官宣/作品', 'announcement', '#478BFF'),
  type(13, '分销/带货', 'distribution', '#36C93A'),
  type(15, '兼职/驻店', 'shift', '#F9AA43'),
])

// Values follow the position, from 10 for 日常工作 to 13 for 长期工作, so a text put in anywhere but at
// the end renumbers those after it.
dictionary(
  'dict_rwb_task_classification',
  ['日常工作', '新人工作', '活动工作', '长期工作'].map((text, at) => ({ value: at + 10, text })),
)
dictionary('dict_rwb_job_type', ['内容创作', '线下服务', '推广销售', '设计制作', '其他'])
dictionary('dict_ptrwmbb_task_difficulty', ['简单', '一般', '较难'])
dictionary('dict_rwb_salary_type', [
  { value: 0, text: '固定薪资' },
  { value: 1, text: '薪资范围' },
])
dictionary('dict_ptrwmbb_salary_unit', ['次', '天', '小时'])
dictionary('dict_ptrwmbb_educational_requirements', ['初中及以下', '高中/中专', '大专', '本科', '硕士', '博士'])
dictionary('dict_ptrwmbb_gender_requirements', ['不限', '男', '女'])
dictionary('dict_ttddb_platform', ['抖音', '视频号', '小红书', '快手'])
dictionary('dict_rwb_distribution_platform_id', ['抖音', '小红书', '快手', '淘宝', '微信小店'])

/** The levels of talents' work, L0 to L3. */
const levels = [0, 1, 2, 3].map((grade_value) => ({ grade_name: `${grade_value}级`, grade_value }))
// Whatever page is asked for, all four levels come back as page 1 of 1.
endpoint('POST /task/task/level/data', { for: 'user' }, () => ({
  records: levels,
  total: levels.length,
  pages: 1,
  current: 1,
  size: levels.length,
}))
