import { useIntention } from '@/common/use/useIntention'
import { useSubmit } from '@/common/use/useSubmit'
import { $http, $message } from '@/services'
import type { ApiResponse, Sent } from '@contract/envelope'
import { reviewRequests as requests, type MerchantTake } from '@contract/tasks/reviews'
import type { EvaluationItem } from '@contract/tasks/takes'
import type { Decision } from './offers'
import type { Settlement } from './SettleDialog.vue'
import type { reviewVersionOf } from './versions'

type ReviewVersion = ReturnType<typeof reviewVersionOf>

interface Given {
  reason: string
  /** "YYYY-MM-DD" */
  deadline: string
}
const nothing: Given = { reason: '', deadline: '' }

type Change = Omit<Sent<'GET /merchant/tasks/changeTaskFeedBackStatus'>, 'taskId' | 'feedbackId'>

const review = ({ id: feedbackId }: MerchantTake, isPass: number, reason: string) =>
  $http.post('/merchant/tasks/examineTaskUserStatus', { feedbackId, isPass, reason })

type Send = (take: MerchantTake, given: Given) => Promise<ApiResponse<unknown>>

const refusal = ({ reason: status_description }: Given, status_description_type: number): Change =>
  ({ status: requests.reject, status_description, status_description_type })

const sendsWith = (change: (take: MerchantTake, sent: Change) => Promise<ApiResponse<unknown>>): Record<Exclude<Decision, 'settle' | 'evaluate'>, Send> => ({
  accept: (take) => change(take, { status: requests.accept }),
  reject: (take, given) => change(take, refusal(given, 0)),
  dismiss: (take, given) => change(take, refusal(given, 1)),
  'pass steps': (take) => review(take, 2, ''),
  'return steps': (take, { reason }) => review(take, 3, reason),
  return: (take, { reason, deadline: work_end_date }) => change(take, { status: requests.return, reason, work_end_date }),
  stop: (take) => change(take, { status: requests.stopWork }),
  extend: ({ id: feedback_id, userId: user_id, taskId: task_id }, { reason: remark }) =>
    $http.post('/global/overtimeFrozen', { feedback_id, user_id, task_id, remark }),
})

/** Sends what a merchant has decided. Afterwards, and after a refusal or a lost answer too, everything is read again. */
export function useDecisions(version: ReviewVersion, readAgain: () => Promise<unknown>) {
  const change = ({ id: feedbackId, taskId }: MerchantTake, sent: Change) => version.change({ taskId, feedbackId, ...sent })
  const sends = sendsWith(change)
  const { busy, submit } = useSubmit(
    async (ask: () => Promise<ApiResponse<unknown>>, done: string) => {
      $message.loading()
      const answer = await ask().finally($message.loaded)
      if (answer.success) void $message.success(done)
      void readAgain()
      return answer
    },
    { recheck: readAgain },
  )
  const { confirmed } = useIntention()
  const send = async (ask: () => Promise<ApiResponse<unknown>>, done = '操作成功') => !!(await submit(ask, done))?.success

  return {
    busy,
    decide: (decision: keyof typeof sends, take: MerchantTake, given = nothing) => send(() => sends[decision](take, given)),
    settle: (take: MerchantTake, settlement: Settlement) =>
      send(
        () => confirmed({ ...settlement, take: take.id }, ({ intention_key }) => change(take, { ...settlement, intention_key })),
        settlement.status === requests.settle ? '结算成功' : undefined,
      ),
    evaluate: ({ id: feedbackId }: MerchantTake, evaluateList: EvaluationItem[]) =>
      send(() => $http.post('/merchant/tasks/evaluateFeedbackUser', { feedbackId, evaluateList }), '评价成功'),
    regard: ({ userId }: MerchantTake, type: number) =>
      send(() => $http.get('/merchant/tasks/changeManagementRegardStatus', { userId, type })),
  }
}
