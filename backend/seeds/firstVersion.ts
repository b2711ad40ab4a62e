/*
 * Builds the merchant's tasks from the first wizard and moves each to its own state, then adds
 * templates and an unfinished draft. Small functions produce the forms, submitted files them with
 * or without a verdict, and askTask or work takes some of them further. The merchant's money is
 * topped up before the first task is submitted, since the tasks set aside part of it.
 */
import type { FirstTaskForm } from '../../contract/tasks/firstVersion'
import { publicationTypes, taskTypes } from '../../contract/tasks/tasks'
import { db } from '../core/database'
import { newId } from '../core/ids'
import { topUp } from '../core/movements'
import { saveDraft } from '../records/tasks/drafts'
import { askTask } from '../records/tasks/taskLife'
import { people } from './people'
import { happened, story } from './story'
import { changes, pay, photos, praise, work, workers } from './takes'
import { callerOf, submitted } from './tasks'
import { days, pays } from './tasks/works'

/** Work that the merchant has written with the first version of the wizard: one task in each state, and a draft. */

const { merchant } = people
/**
 * Expects two digits, which makes 19 in all, as many as the other fixed ids have.
 */
const idOf = (at: number) => `17800000000000300${at}`
export const firstTasks = {
  tasting: idOf(11),
  songs: idOf(12),
  stall: idOf(13),
  leaflet: idOf(14),
  banner: idOf(15),
  letters: idOf(16),
  fair: idOf(17),
  shelf: idOf(18),
}

/**
 * The texts go in as they are, so a step may bring its own markup, as the <strong> in the tasting
 * does.
 */
const html = (overview: string, steps: string[]) =>
  `<p>${overview}</p><ol>${steps.map((step) => `<li><p>${step}</p></li>`).join('')}</ol>`

/**
 * Defaults shared by all these forms. They are spread first in each form, so that later fields can
 * replace them: the stall changes task_type, the letters publication_type.
 */
const written = (title: string, overview: string, steps: string[], feedback: string): FirstTaskForm => ({
  task_type: 6,
  task_title: title,
  overview,
  task_difficulty: '2',
  task_requirements: html(overview, steps),
  feedback_requirements: `<p>${feedback}</p>`,
  publication_type: publicationTypes.atOnce,
  task_limited_audience: 0,
  is_register_review: 0,
})

const tasting = () => ({
  ...written(
    '老街茶点试吃',
    '到老街分店试吃三款新茶点，说说哪一款最好。',
    ['到店报“试吃”。', '三款都尝过后再评分。', '<strong>不要</strong>使用修过的照片。'],
    '写下评分和理由，附一张照片。',
  ),
  ...pays(20, 6),
  ...days(40, 50),
})
const songs = () => ({
  ...written(
    '店铺背景音乐歌单',
    '为店里整理一份两小时的歌单。',
    ['避开人声太重的歌。', '写明每首歌的时长。'],
    '粘贴歌单文字。',
  ),
  ...pays(25, 1),
  ...days(30, 40),
})
const stall = () => ({
  ...written('团购券分销', '在自己的账号里推荐双人茶点团购券。', ['发布一条推荐，七天内不要删除。'], '粘贴作品链接。'),
  task_type: taskTypes.distribution,
  distribution_platform_id: '1',
  store_name: '花园路茶铺',
  distribution_goods: '双人茶点团购券',
  product_link: 'www.example.com/goods/2051',
  ...pays(30, 2),
  ...days(40, 50),
})
const leaflet = () => ({
  ...written('会员日传单文案', '写一段80字以内的会员日文案。', ['写明日期和折扣。'], '粘贴文案。'),
  ...pays(15, 1),
  ...days(30, 40),
})
const banner = () => ({
  ...written('橱窗标语征集', '为橱窗写一句冬天的标语。', ['标语里出现“热茶”两个字。'], '写下您的标语。'),
  ...pays(15, 1),
  ...days(30, 40),
})
const letters = () => ({
  ...written(
    '顾客感谢信誊写',
    '用钢笔誊写十封感谢信。',
    ['到店领取信纸。', '写错的信请重新誊写。'],
    '写下完成的封数。',
  ),
  ...pays(15, 1),
  ...days(30, 40),
  publication_type: publicationTypes.byHand,
})
const fair = () => ({
  ...written('庙会摊位看管', '看管庙会摊位半天。', ['早上八点到摊位。'], '写下卖出的份数。'),
  ...pays(15, 1),
  ...days(30, 40),
})
const shelf = () => ({
  ...written('货架标签整理', '整理货架上的价格标签。', ['按价目表核对每一张标签。'], '写下换掉的标签数。'),
  ...pays(15, 1),
  ...days(30, 40),
})

// What these tasks set aside comes on top of the merchant's other money.
happened('34d', () => topUp({ key: 'seed first version', cents: 310_00, merchant: merchant.id, title: '支付宝充值' }))

// The fourth argument is the verdict and when it came, always after the submission. Undefined
// leaves the task waiting, as the leaflet still is.
submitted('33d', firstTasks.tasting, tasting, { approved: '32d' }, 0)
submitted('33d', firstTasks.songs, songs, { approved: '32d' }, 0)
submitted('31d', firstTasks.stall, stall, { approved: '30d' }, 0)
submitted('29d', firstTasks.leaflet, leaflet, undefined, 0)
submitted(
  '29d',
  firstTasks.banner,
  banner,
  { rejected: '28d', because: '请写明标语的字数，并说明怎样选出最好的一句。' },
  0,
)
submitted('28d', firstTasks.letters, letters, { approved: '27d' }, 0)
submitted('28d', firstTasks.fair, fair, undefined, 0)
// Withdrawn while still without a verdict, unlike the shelf below, which was approved a day before
// it is stopped.
happened('27d', () => askTask(callerOf(merchant), firstTasks.fair, 'cancel'))
submitted('27d', firstTasks.shelf, shelf, { approved: '26d' }, 0)
happened('25d', () => askTask(callerOf(merchant), firstTasks.shelf, 'stop'))

const { lin, chen, su, ma } = workers
/**
 * Returns a function that builds the hand-in: a JSON list with the text first and the files
 * second, an order that has to be kept. Without files the second entry is an empty string, which
 * the stall passes explicitly to reach the account.
 */
const handed =
  (text: string, files = '', account?: string) =>
  () => ({
    feedback_content_and_attachment: JSON.stringify([{ feedbackVal: text }, { feedbackVal: files }]),
    third_party_platform_account: account,
  })
const tasted = handed('桂花糕9分，绿豆糕8分，茶酥7分：茶酥偏干。', photos('tea'))
// One task shows three stages side by side: su has only applied, chen has handed in, and ma has
// been paid.
work(firstTasks.tasting, su, '20d')
work(firstTasks.tasting, chen, '26d', ['25d', 'accept'], ['24d', 'hand in', tasted])
work(firstTasks.tasting, ma, '26d', ['25d', 'accept'], ['24d', 'hand in', tasted], ['60h', 'settle', pay(20)])
work(
  firstTasks.songs,
  chen,
  '26d',
  ['25d', 'accept'],
  ['24d', 'hand in', handed('一共32首，两小时零四分。')],
  ['23d', 'settle', pay(25)],
  ['22d', 'evaluate', praise(5, '很适合下午的店里。')],
)
// Sent back 19 days after the hand-in, so the work is waiting for changes.
work(
  firstTasks.stall,
  lin,
  '24d',
  ['23d', 'accept'],
  ['22d', 'hand in', handed('www.example.com/video/30711', '', 'linxiao_shengou')],
  ['3d', 'send back', changes('请在标题里写上团购券的名字。', 9)],
)

const templates: [type: number, overview: string, steps: string[], feedback: string][] = [
  [
    1,
    '到店拍摄一条介绍门店的短视频。',
    ['拍到门头、店内和一件招牌商品。', '时长15到60秒，画面清晰。'],
    '粘贴作品链接，并上传原视频。',
  ],
  [6, '到店体验一次，写下真实感受。', ['到店后报出工作名称。', '拍下体验过程。'], '写下评分和理由，附上照片。'],
  [13, '在自己的账号里推荐商品。', ['发布一条推荐，带上商品链接。', '七天内不要删除。'], '粘贴作品链接。'],
]

story(() => {
  // Each template gets its overview twice: as a field, and as the opening paragraph of the
  // requirements.
  for (const [task_type, overview, steps, feedback] of templates) {
    db.insert('task_templates', {
      id: newId(),
      task_type,
      task_difficulty: '1',
      overview,
      task_requirements: html(overview, steps),
      feedback_requirements: `<p>${feedback}</p>`,
    })
  }
  // The draft borrows the tasting's pay, days and type but drops its requirements, so that step of
  // the form is left unwritten.
  const { task_requirements: _text, ...begun } = tasting()
  const corner = {
    task_title: '社区读书角布置',
    overview: '整理捐来的旧书，布置社区读书角。',
    feedback_requirements: '<p>上传布置好的读书角照片。</p>',
  }
  // corner comes second so that its title, overview and feedback replace those of the tasting.
  saveDraft(callerOf(merchant), { ...begun, ...corner }, 0)
})
