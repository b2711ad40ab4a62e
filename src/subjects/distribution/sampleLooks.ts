import { isAhead } from '@/common/util/dateText'
import { isIn } from '@contract/states'
import { moment } from '@/common/util/moment'
import {
  sampleStates as states,
  sampleWays,
  sampleWorkStates as works,
  videoDays,
  type InfluencerSample,
  type SampleState,
  type SampleWorkState,
} from '@contract/distribution/samples'

export type SampleAction = 'cancel' | 'hurry' | 'track' | 'video' | 'again' | 'contact'

interface Look {
  text: string
  color: string
  /** What can be done in the list of orders, and on the page of one. */
  list: SampleAction[]
  page: SampleAction[]
}

const looks: Record<SampleState, Look> = {
  [states.review]: { text: '待审核', color: 'var(--blue-word)', list: ['cancel'], page: ['contact', 'cancel'] },
  [states.refused]: { text: '审核失败', color: 'var(--red-word)', list: [], page: ['contact'] },
  [states.paid]: { text: '待发货', color: '#7350c4', list: ['hurry'], page: ['contact', 'hurry'] },
  [states.shipped]: { text: '待收货', color: 'var(--orange-word)', list: ['track'], page: ['contact'] },
  [states.completed]: { text: '已完成', color: 'var(--green-word)', list: ['video'], page: ['contact', 'again'] },
  [states.cancelled]: { text: '已取消', color: 'var(--red-word)', list: [], page: ['contact'] },
}
export const sampleLook = (status: unknown): Look =>
  looks[Number(status) as SampleState] ?? { text: '', color: 'var(--text-light)', list: [], page: ['contact'] }

export const sampleTabs = [
  { value: '' as const, text: '全部' },
  ...[states.review, states.refused, states.paid, states.shipped, states.completed].map((value) => ({
    value,
    text: sampleLook(value).text,
  })),
]

const workTexts: Record<SampleWorkState, string> = {
  [works.open]: '反馈工作',
  [works.handedIn]: '已反馈',
  [works.returned]: '退回待修改',
  [works.settled]: '已结算',
  [works.settledToo]: '已结算',
  [works.failed]: '反馈失败',
}
const isOver: readonly SampleWorkState[] = [works.settled, works.failed, works.settledToo]

type Owed = Pick<InfluencerSample, 'order_status' | 'work_sample_type' | 'sample_work_status' | 'work_create_time'>
const owesVideo = ({ order_status, work_sample_type }: Owed) =>
  Number(order_status) === states.completed && Number(work_sample_type) === sampleWays.video

/** What the button to the video says; nothing where none is owed. */
export const videoText = (order: Owed) => (owesVideo(order) ? (workTexts[order.sample_work_status!] ?? '') : '')

export const videoDeadline = (start: string) => (start ? moment(start).add(videoDays).valueOf() : undefined)

/** What was returned may be sent again however late, so nobody reads then that the chance is gone. */
export const hasNoEnd = (status: unknown, start: string) =>
  Number(status) === works.returned && !isAhead(videoDeadline(start))

/** Whether the time that is left for the video is still of interest. */
export const waitsForVideo = (order: Owed) =>
  owesVideo(order) &&
  !isIn(isOver, Number(order.sample_work_status)) &&
  !hasNoEnd(order.sample_work_status, order.work_create_time)

export const refusalText = ({ remark }: Pick<InfluencerSample, 'remark'>) =>
  `*${remark || '需要满足免费寄样规则才可以免费领取商品'}`
