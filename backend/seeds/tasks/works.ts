/*
 * Makes the forms of the merchant's tasks out of small pieces. "work" lays the usual values and
 * the texts, "pays" and "days" add wages and dates, and what a task writes after them replaces
 * what they set, so the order of the spreads matters. The forms are functions: called inside an
 * event of the past, they take their dates from the clock of that moment.
 */
import { interactionsOf } from '../../../contract/tasks/budget'
import type { FeedbackStep } from '../../../contract/tasks/steps'
import { publicationTypes, salaryTypes, taskTypes, type TaskForm } from '../../../contract/tasks/tasks'
import { after } from '../../core/clock'
import { photo } from '../samples'
import { material as tea } from './material'

/** What the sample merchant's tasks say. When each was submitted, and what became of it, stands in "tasks.ts". */

export const step = (content: string, picture = ''): FeedbackStep => ({
  content,
  src: picture && photo(picture),
  inputStatus: false,
  feedbackType: 0,
  examineSelect: 0,
  examineStatus: 0,
})

/**
 * The numbers that the form stores for the kinds of answer; "answer" accepts only these three
 * names.
 */
const answers = { text: 0, files: 1, link: 2 } as const
/**
 * A feedback step is an ordinary step with its feedbackType replaced, so that key has to follow
 * the spread.
 */
export const answer = (kind: keyof typeof answers, content: string, picture = '') => ({
  ...step(content, picture),
  feedbackType: answers[kind],
})
/** The merchant looks at the work up to here before the talent goes on. */
const gate = (given: FeedbackStep): FeedbackStep => ({ ...given, examineSelect: 1 })

/**
 * Keeps the first ten characters, the date. day(0) is the day of the submission itself.
 */
const day = (ahead: number) => after(`${ahead}d`).slice(0, 10)

/** Days of the applications and of the work, counted from the submission. */
export const days = (applications: number, work: number, first = 0): TaskForm => ({
  start_date: day(first),
  end_date: day(applications),
  work_start_date: day(first),
  work_end_date: day(work),
})

/**
 * pays(150, 3, 260) is a range from '150' to '260' for three people; pays(60, 6) is a fixed '60'
 * for six, with an empty maximum. A maximum of 0 counts as none. Wages are stored as strings, the
 * number of people as a number.
 */
export const pays = (minimum_wage: number, employed_num: number, maximum_salary?: number): TaskForm => ({
  salary_type: maximum_salary ? salaryTypes.range : salaryTypes.fixed,
  minimum_wage: `${minimum_wage}`,
  maximum_salary: maximum_salary ? `${maximum_salary}` : '',
  employed_num,
})

/**
 * Shared by all tasks and never changed, since each form spreads it into a new object.
 */
const usual: TaskForm = {
  task_classification: '10',
  job_type: '1',
  task_difficulty: '1',
  task_level: 0,
  task_skill_level: 3,
  estimated_time: 2,
  expected_time_unit: '天',
  publication_type: publicationTypes.atOnce,
}

/**
 * steps are what the talent has to do, feedback is what they send in about it. The two lists may
 * differ in length, and answers follow the order of the second.
 */
export const work = (
  type: number,
  title: string,
  overview: string,
  steps: FeedbackStep[],
  feedback: FeedbackStep[],
): TaskForm => ({
  ...usual,
  task_type: type,
  task_title: title,
  overview,
  task_requirements_content: steps,
  feedback_requirements_content: feedback,
})

/**
 * Work ends 53 days after the submission, 112 days ago. The event that lets tasks pass comes a day
 * later and finds it ended.
 */
export const video = (): TaskForm => ({
  ...work(
    1,
    '探店短视频拍摄',
    '到店体验并拍摄一段30到60秒的短视频，真实自然即可。',
    [
      step('提前一天和店主约好到店时间，地址是花园路1号。', 'storefront'),
      step('拍摄门头、店内环境和至少两款商品，横竖屏均可。', 'camera'),
      step('剪成30到60秒，发布到您的短视频账号，文案里写上店名。'),
    ],
    [answer('files', '上传剪辑好的视频。'), answer('text', '粘贴作品链接。')],
  ),
  ...pays(150, 3, 260),
  ...days(12, 53),
})

/**
 * Submitted 95 days ago with 110 days of work, so it still runs for 15 days. It may be settled
 * several times, and each payment in takes.ts, 1280 and 320, lies in the range of 300 to 1300.
 */
export const note = (): TaskForm => ({
  ...work(
    2,
    '新品试用图文笔记',
    '长期合作：每月试用一款新品，写一篇图文笔记。',
    [
      step('每月收到一款新品，试用三天以上。', 'gift'),
      step('拍摄不少于6张实拍图，不要使用网图。', 'camera'),
      step('写一篇300字以上的笔记，优缺点都可以写。'),
    ],
    [answer('files', '上传6张以上实拍图。'), answer('text', '粘贴笔记正文。')],
  ),
  ...pays(300, 2, 1300),
  ...days(15, 110),
  is_multiple_settlement: 1,
  task_level: 1,
})

/**
 * Applications closed 26 days ago, but the work runs for four more days.
 */
export const live = (): TaskForm => ({
  ...work(
    3,
    '周末直播助播',
    '周六、周日晚上配合主播完成两小时直播。',
    [
      step('周六、周日晚上开播前半小时到花园路1号，熟悉商品顺序。', 'storefront'),
      step('直播两小时，递送样品、回复弹幕里的问题。', 'microphone'),
      step('下播后整理台面。'),
    ],
    [answer('text', '写下当天的场次和时长。'), answer('files', '上传一张直播现场照片。')],
  ),
  ...pays(150, 2, 395),
  ...days(10, 40),
  is_multiple_settlement: 1,
  task_level: 1,
  job_type: '2',
})

/**
 * Applications closed four days ago, and takes.ts has nobody apply, so it stands as a task that
 * ended its search without a talent.
 */
export const poster = (): TaskForm => ({
  ...work(
    4,
    '秋季海报设计',
    '为秋季活动设计系列海报，每完成一张结算一次。',
    [
      step('阅读活动说明，确认尺寸为1080×1920。', 'palette'),
      step('先交一张草图，确认风格后再完成整张。'),
      step('交付源文件和导出的图片，每完成一张结算一次。'),
    ],
    [answer('files', '上传海报图片。'), answer('text', '写下源文件的下载地址。')],
  ),
  ...pays(300, 2),
  ...days(10, 60),
  is_multiple_settlement: 1,
  task_level: 1,
  job_type: '4',
})

/**
 * Submitted 80 hours ago, so applications are still open, and the five of takes.ts leave one of
 * the six places unasked for.
 */
export const visit = (): TaskForm => ({
  ...work(
    6,
    '新店下午茶体验',
    '花园路新店开业，邀请您来喝一杯，留下真实感受。',
    [
      step('在报名通过后的三天内到花园路新店，向店员出示本工作。', 'storefront'),
      step('任选一款饮品和一份点心，拍三张照片。', 'coffee'),
      step('在点评平台写下80字以上的真实感受。', 'note'),
    ],
    [answer('files', '上传三张到店照片。'), answer('text', '粘贴您写的点评。')],
  ),
  ...pays(60, 6),
  ...days(12, 20),
})

/** Applications need no review. */
export const unboxing = (): TaskForm => ({
  ...work(
    2,
    '茶叶礼盒晒单',
    '已购买茶叶礼盒的顾客，晒出开箱照片即可。',
    [
      step('限已购买茶叶礼盒的顾客。拍下礼盒开箱的照片，能看清内容即可。', 'gift'),
      step('发一条朋友圈或笔记，保留24小时。'),
    ],
    [answer('files', '上传发布后的截图。')],
  ),
  ...pays(15, 20),
  ...days(14, 18),
  is_register_review: 1,
  estimated_time: 30,
  expected_time_unit: '分',
})

/** The merchant looks at the script and at the first cut before the talent goes on. */
export const film = (): TaskForm => ({
  ...work(
    1,
    '品牌故事短片',
    '拍摄一支两分钟的品牌故事短片，分阶段确认。',
    [
      step('了解小店的故事：店主会提供一页资料。', 'note'),
      step('写出分镜脚本。'),
      step('到花园路1号的小店拍摄，预计半天。', 'camera'),
      step('完成两分钟的粗剪，确认后再精剪。'),
    ],
    [
      answer('text', '写下您打算怎样讲这个故事。'),
      gate(answer('files', '上传分镜脚本。')),
      answer('files', '上传三张现场照片。', 'camera'),
      gate(answer('files', '上传粗剪视频。')),
      answer('files', '上传成片。'),
    ],
  ),
  ...pays(400, 1),
  ...days(10, 30),
  task_level: 1,
  task_difficulty: '3',
  estimated_time: 7,
})

/** Each reaction of the public to what the talent publishes has its price, up to some number of them. */
export function priced(task: TaskForm): TaskForm {
  // Price and highest number for each reaction, matched by position. Each row comes to the same 10
  // yuan: 0.1 × 100, 0.2 × 50, 0.5 × 20. A task with more than three kinds of reaction would find
  // no row here and fail.
  const prices = [
    ['0.1', '100'],
    ['0.2', '50'],
    ['0.5', '20'],
  ]
  // Keeps what interactionsOf says about each reaction and adds the two values as strings.
  const items = interactionsOf(task).map((item, at) => ({
    ...item,
    unit_price: prices[at]![0],
    quantity: prices[at]![1],
  }))
  // Gives back a copy with the items as JSON text; the task that was passed in stays unpriced.
  return { ...task, settlement_amount_json: JSON.stringify(items) }
}

/** Each talent publishes a combination of the merchant's own material. */
export const announcement = () =>
  priced({
    ...work(
      taskTypes.announcement,
      '秋茶上市官宣',
      '用商家提供的文案和图片发布一条作品，互动越多，收入越多。',
      [step('保存本工作提供的文案和图片。', 'gift'), step('在小红书发布，七天内不要删除。')],
      [answer('link', '粘贴作品链接。'), answer('files', '上传发布后的截图。')],
    ),
    ...pays(10, 3),
    ...days(10, 20),
    platform: 3,
    announcement_requires_conrtent: {
      manufacture: '商家提供作品',
      manufacture_index: 0,
      commodity: tea.name,
      commodity_id: tea.id,
      commodity_index: 0,
      product_link: '到店报“秋茶”即可品尝',
    },
  })

/** Goes live on three mornings, each time with new seats. */
export const flyers = (): TaskForm => ({
  ...work(
    6,
    '周末商场派样',
    '在商场一楼派发小样，每次两小时，现场有人带。',
    [
      step('到花园路商场的一楼服务台领取工作服和小样。', 'storefront'),
      step('向路过的顾客介绍并派发小样，每次两小时，现场有人带。', 'gift'),
      step('结束后交还工作服，登记剩余数量。'),
    ],
    [answer('text', '写下派发的数量。')],
  ),
  ...pays(60, 2),
  ...days(14, 20),
  job_type: '2',
  publication_type: publicationTypes.scheduled,
  publication_json: JSON.stringify([3, 6, 9].map((ahead) => ({ release_time: `${day(ahead)} 01:00:00` }))),
})

/**
 * Published by hand, so this value replaces the usual publication at once and has to come after
 * "work".
 */
export const menu = (): TaskForm => ({
  ...work(
    4,
    '冬季菜单翻新',
    '把现有菜单换成冬季版，共四页。',
    [step('下载现有菜单和新品照片。', 'palette'), step('按冬季配色重新排版，价格不要改动。')],
    [answer('files', '上传四页菜单的图片。')],
  ),
  ...pays(150, 1),
  ...days(12, 20),
  job_type: '4',
  publication_type: publicationTypes.byHand,
})

/**
 * The third argument moves both beginnings: applications and work start 6 days after the
 * submission, and end after 12 and 16 days.
 */
export const countdown = (): TaskForm => ({
  ...work(
    3,
    '跨年夜直播带看',
    '跨年夜在店里直播两小时，带观众看活动现场。',
    [step('跨年夜下午五点到花园路1号彩排。', 'microphone'), step('晚上九点到十一点直播，带观众看活动现场。')],
    [answer('link', '粘贴直播回放链接。'), answer('files', '上传两张现场照片。')],
  ),
  ...pays(200, 1),
  ...days(12, 16, 6),
  job_type: '2',
})

export const survey = (): TaskForm => ({
  ...work(
    5,
    '老顾客回访',
    '给十位老顾客打电话，记录他们对新品的看法。',
    [step('按名单给十位老顾客打电话，先说明来意。', 'phone'), step('记录顾客喜欢和不喜欢的地方。', 'note')],
    [answer('text', '写下十位顾客的反馈。')],
  ),
  ...pays(45, 2),
  ...days(10, 15),
  job_type: '3',
})

/**
 * Asks for level 1, where the usual task asks for 0.
 */
export const anniversary = (): TaskForm => ({
  ...work(
    3,
    '周年庆现场主持',
    '主持一小时的店庆活动，有抽奖和游戏环节。',
    [
      step('提前看流程单，准备开场和串场词。', 'note'),
      step('到花园路1号的小店彩排一次。', 'microphone'),
      step('主持抽奖和游戏，控制在一小时左右。'),
    ],
    [answer('files', '上传三张现场照片。')],
  ),
  ...pays(180, 1),
  ...days(15, 25),
  task_level: 1,
})

/**
 * A single bare step without a picture; the agent's rejection in tasks.ts asks for exactly what it
 * leaves out.
 */
export const checkIn = (): TaskForm => ({
  ...work(6, '开业花篮打卡', '到店拍照打卡。', [step('到花园路1号拍照。')], [answer('files', '上传照片。')]),
  ...pays(10, 10),
  ...days(8, 12),
})

/**
 * Was open for five days only, but the merchant cancels it a day after submitting, so no decision
 * is ever made about it.
 */
export const holiday = (): TaskForm => ({
  ...work(
    2,
    '国庆活动笔记',
    '写一篇国庆活动的图文笔记。',
    [step('到花园路1号参加国庆活动。', 'storefront'), step('写一篇200字以上的笔记。', 'note')],
    [answer('text', '粘贴笔记链接。')],
  ),
  ...pays(30, 5),
  ...days(5, 9),
})
