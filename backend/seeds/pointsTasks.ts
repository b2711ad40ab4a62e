/*
 * Puts five small tasks on offer as sample data and lets the sample talent stand at different
 * points with three of them. Each entry of offers goes through tell, which publishes it with a
 * start 20 days back and, where a state is given, writes a proof under the id that came back.
 * offer turns the signed length into an end time for both tell and offerAnother. offerAnother uses
 * the same entries again as templates, picked by how many tasks the table already holds.
 */
import { after, before, type Duration } from '../core/clock'
import { db } from '../core/database'
import { newId } from '../core/ids'
import type { PointsTaskState } from '../../contract/tasks/points'
import { offerSmallTask, type SmallTask } from '../records/tasks/pointsTasks'
import { people } from './people'
import { story } from './story'

const { talent } = people

interface Offer extends SmallTask {
  /** How long it still runs; a negative length is how long ago it ended. */
  runs: Duration
  /** How far the sample talent is with it. */
  state?: PointsTaskState
}

const offers: Offer[] = [
  {
    title: '春季新品问卷',
    briefly: '3分钟告诉我们，今年春天您想喝什么',
    cents: 300,
    places: 100,
    task_type: '问卷',
    logo: '/static/images/samples/note.png',
    runs: '-6d',
    steps: ['写下您最想喝的三款饮品', '给每一款写一个理由'],
    feedback_request: '上传写有答案的图片',
    state: '未通过',
  },
  {
    title: '门店打卡拍照',
    briefly: '到任意合作门店拍一张门头照片',
    cents: 800,
    places: 50,
    task_type: '线下',
    logo: '/static/images/samples/storefront.png',
    runs: '12d',
    steps: ['到店后拍清门头和招牌', '不要拍到路人正脸'],
    feedback_request: '上传门头照片，注明门店名称',
    state: '退回',
  },
  {
    title: '晒出今天的下午茶',
    briefly: '拍下您的茶，发到朋友圈，保留24小时',
    cents: 500,
    places: 30,
    task_type: '转发',
    logo: '/static/images/samples/tea.png',
    runs: '9d',
    steps: ['拍一张您正在喝的茶', '发到朋友圈，不要分组', '24小时后截图'],
    feedback_request: '上传朋友圈截图，要看得到发布时间',
    state: '已领取',
  },
  {
    title: '体验新版找工作',
    briefly: '找一份您想做的工作，写下不顺手的地方',
    cents: 1250,
    places: 20,
    task_type: '体验',
    logo: '/static/images/samples/phone.png',
    runs: '15d',
    steps: ['打开“首页”，搜索一份工作', '看完它的工作详情', '写下不顺手的地方'],
    feedback_request: '上传工作详情的截图，并写下至少一条建议',
  },
  {
    title: '为咖啡取个名字',
    briefly: '给新口味取名，人人都能参加',
    cents: 200,
    places: 0,
    task_type: '创意',
    logo: '/static/images/samples/coffee.png',
    runs: '30d',
    steps: ['想一个不超过6个字的名字', '写下取名的理由'],
    feedback_request: '上传写有名字的图片',
  },
]

/**
 * The sign of runs picks the direction: '-6d' loses its minus and becomes before('6d'), '12d'
 * becomes after('12d'). state is taken out here so that it doesn't reach offerSmallTask among the
 * task's own fields.
 */
const offer = ({ runs, state: _state, ...task }: Offer, from?: string) =>
  offerSmallTask(task, runs.startsWith('-') ? before(runs.slice(1) as Duration) : after(runs), from)

function tell(task: Offer) {
  const id = offer(task, before('20d'))
  if (!task.state) return
  const about = { userid: talent.id, fk_bu_integral_task_id: id, task_type: task.task_type, title: task.title }
  // The proof is 10 days old, which lies between the start 20 days back and the end of even the
  // task that closed 6 days ago.
  db.insert('points_proofs', { id: newId(), create_time: before('10d'), ...about, state: task.state })
}

story(() => offers.forEach(tell))

/** The next one, so that there is something small to do in later months too. */
export function offerAnother() {
  const { count } = db.one<{ count: number }>(
    'SELECT count(*) AS count FROM points_tasks -- reads all: for an operator',
  )!
  // The remainder walks through offers in turn: with 5 rows 5 % 5 gives the first entry, with 7
  // rows the third. runs comes after the spread, so the entry with '-6d' also ends 20 days ahead.
  offer({ ...offers[count % offers.length]!, runs: '20d' })
}
