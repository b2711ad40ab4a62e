import { after, before, type Duration } from '../core/clock'
import { db } from '../core/database'
import { newId } from '../core/ids'
import type { PointsTaskState } from '../../contract/tasks/points'
import { offerSmallTask } from '../records/tasks/pointsTasks'
import { people } from './people'
import { story } from './story'

const { talent } = people

interface Offer {
  title: string
  briefly: string
  yuan: number
  places: number
  kind: string
  logo: string
  steps: string[]
  proof: string
  /** How long it still runs; a negative length is how long ago it ended. */
  runs: Duration
  /** How far the sample talent is with it. */
  state?: PointsTaskState
}

const offers: Offer[] = [
  {
    title: '春季新品问卷',
    briefly: '3分钟填一份问卷，告诉我们您想买什么',
    yuan: 3,
    places: 100,
    kind: '问卷',
    logo: 'note',
    runs: '-6d',
    steps: ['打开问卷链接', '如实填写全部问题', '提交后截图'],
    proof: '上传问卷提交成功的截图',
    state: '未通过',
  },
  {
    title: '门店打卡拍照',
    briefly: '到任意合作门店拍一张门头照片',
    yuan: 8,
    places: 50,
    kind: '线下',
    logo: 'storefront',
    runs: '12d',
    steps: ['到店后拍清门头和招牌', '不要拍到路人正脸'],
    proof: '上传门头照片，注明门店名称',
    state: '退回',
  },
  {
    title: '转发新茶上市海报',
    briefly: '把海报发到朋友圈，保留24小时',
    yuan: 5,
    places: 30,
    kind: '转发',
    logo: 'tea',
    runs: '9d',
    steps: ['保存海报', '发到朋友圈，不要分组', '24小时后截图'],
    proof: '上传朋友圈截图，要看得到发布时间',
    state: '已领取',
  },
  {
    title: '体验新版点单页',
    briefly: '按步骤点一次单，写下不顺手的地方',
    yuan: 12.5,
    places: 20,
    kind: '体验',
    logo: 'phone',
    runs: '15d',
    steps: ['打开点单页', '选择任意一款咖啡并走到付款前', '写下您的感受'],
    proof: '上传付款页截图，并写下至少一条建议',
  },
  {
    title: '为咖啡取个名字',
    briefly: '给新口味取名，人人都能参加',
    yuan: 2,
    places: 0,
    kind: '创意',
    logo: 'coffee',
    runs: '30d',
    steps: ['想一个不超过6个字的名字', '写下取名的理由'],
    proof: '上传写有名字的图片',
  },
]

const offer = ({ title, briefly, yuan, places, kind, logo, steps, proof, runs }: Offer, from?: string) =>
  offerSmallTask(
    {
      title,
      briefly,
      cents: Math.round(yuan * 100),
      places,
      task_type: kind,
      steps,
      feedback_request: proof,
      logo: `/static/images/samples/${logo}.png`,
    },
    runs.startsWith('-') ? before(runs.slice(1) as Duration) : after(runs),
    from,
  )

function tell(task: Offer) {
  const id = offer(task, before('20d'))
  if (!task.state) return
  const about = { userid: talent.id, fk_bu_integral_task_id: id, task_type: task.kind, title: task.title }
  db.insert('points_proofs', { id: newId(), create_time: before('10d'), ...about, state: task.state })
}

story(() => offers.forEach(tell))

/** The next one, so that there is something small to do in later months too. */
export function offerAnother() {
  const { count } = db.one<{ count: number }>(
    'SELECT count(*) AS count FROM points_tasks -- reads all: for an operator',
  )!
  offer({ ...offers[count % offers.length]!, runs: '20d' })
}
