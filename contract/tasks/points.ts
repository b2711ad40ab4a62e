import type { Endpoint, PageRequest, PageResult } from '../envelope'
import type { ApplicationRecord } from '../forms/tables'

/** How far a user is with a points task; the words themselves are stored and compared. */
export const pointsTaskStates = ['已领取', '待审核', '已通过', '退回', '未通过'] as const
export type PointsTaskState = (typeof pointsTaskStates)[number]

/** A small paid task of the platform's own, as it stands for the user who asks. */
export interface PointsTask extends ApplicationRecord {
  title: string
  briefly: string
  /** In yuan. */
  complete_earnings: number
  /** How many can take part, 0 for everybody. */
  number_submissions: number
  already_number_submissions: number
  is_it_over: number
  /** Empty until the user has claimed it. */
  state: PointsTaskState | ''
  image_logo: { thumbUrl: string }[]
  starting_time: string
  end_time: string
  task_type: string
  /** HTML. */
  mission_requirements: string
  feedback_request: string
  contact_type: string
  contact_details: string
  fk_basic_staff_id_name: string
  /** The user's proof of it, once there is one. */
  task_id: string
}

/** What a user has handed in for a points task, from the claim on. */
export interface PointsTaskProof extends ApplicationRecord {
  state: PointsTaskState
  voucher_picture: { fileSrc: string }[]
  fk_bu_integral_task_id: string
  userid: string
  name: string
  phone_number: string
  task_type: string
  title: string
}

/** The older points features: task hall and lotteries. */
export interface PointsApi {
  /** By the state, "全部" for every one, or by a search: the JSON text of filters of which any has to fit. */
  'POST /space/station/user/task': Endpoint<
    PageRequest & { state?: string; code?: 'JFRW'; searchFields?: string },
    PageResult<PointsTask>
  >
  'POST /space/station/all/task': Endpoint<PageRequest & { code: 'JFRW'; is_it_over: number }, PageResult<PointsTask>>
  'POST /space/station/task/id': Endpoint<{ id: string }, PointsTask[]>
  'POST /space/station/user/task/info': Endpoint<{ code: 'RWPZSH'; fk_bu_integral_task_id: string }, PointsTaskProof[]>
  /** Whether the user may claim the task. */
  'POST /space/station/check/task': Endpoint<{ code: 'LQRW'; fk_bu_integral_task_id: string }, null>
  'POST /lottery/list': Endpoint<PageRequest & { code: 'XYCJ' }, PageResult<ApplicationRecord>>
  'POST /lottery/user/list': Endpoint<
    PageRequest & { code: 'YHCJ'; state?: number | string },
    PageResult<ApplicationRecord>
  >
}

declare module '../envelope' {
  interface Api extends PointsApi {}
}
