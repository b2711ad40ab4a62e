/*
 * Carries a merchant's decision about one work to the server and tells whether it is done. decide,
 * settle, evaluate and regard each wrap their request in a function and hand it to send, which
 * runs it through submit, the shared owner of the busy state. If no answer comes back, send
 * compares the work as it was shown with the work as the list has it now. Callers therefore pass
 * the take that the merchant was looking at, not a fresh copy.
 */
import { useIntention } from '@/common/use/useIntention'
import { useSubmit } from '@/common/use/useSubmit'
import { $http, $message } from '@/services'
import type { ApiResponse, Sent } from '@contract/envelope'
import type { RelationChange } from '@contract/people/relations'
import { reviewRequests as requests, type MerchantTake } from '@contract/tasks/reviews'
import type { EvaluationItem } from '@contract/tasks/takes'
import type { Decision } from './buttons'
import type { Settlement } from './settlement'
import type { reviewVersionOf } from './versions'

type ReviewVersion = ReturnType<typeof reviewVersionOf>

interface Given {
  reason: string
  /** "YYYY-MM-DD" */
  deadline: string
}
/**
 * For decisions that carry no words of the merchant, such as accept, 'pass steps' and stop.
 */
const nothing: Given = { reason: '', deadline: '' }

type Change = Omit<Sent<'GET /merchant/tasks/changeTaskFeedBackStatus'>, 'taskId' | 'feedbackId'>

/** Asks again at once when the answer got lost. The same words later are another decision: the work may have come again. */
const sure: ReturnType<typeof useIntention>['confirmed'] = (fields, send) => useIntention().confirmed(fields, send)

/**
 * isPass is 2 when steps pass and 3 when they go back, as the two callers in sendsWith give it.
 */
const review = ({ id: feedbackId, version }: MerchantTake, isPass: number, reason: string) =>
  sure({ feedbackId, version, isPass, reason }, (sent) => $http.post('/merchant/tasks/examineTaskUserStatus', sent))

type Send = (take: MerchantTake, given: Given) => Promise<ApiResponse<unknown>>

/**
 * Rejecting and dismissing share one status; the type, 0 for reject and 1 for dismiss, tells them
 * apart.
 */
const refusal = ({ reason: status_description }: Given, status_description_type: number): Change => ({
  status: requests.reject,
  status_description,
  status_description_type,
})

/**
 * change comes in from outside because its endpoint depends on the task's version. The review of
 * steps and extend go to fixed endpoints and do not use it.
 */
const sendsWith = (
  change: (take: MerchantTake, sent: Change) => Promise<ApiResponse<unknown>>,
): Record<Exclude<Decision, 'settle' | 'evaluate'>, Send> => ({
  accept: (take) => change(take, { status: requests.accept }),
  reject: (take, given) => change(take, refusal(given, 0)),
  dismiss: (take, given) => change(take, refusal(given, 1)),
  'pass steps': (take) => review(take, 2, ''),
  'return steps': (take, { reason }) => review(take, 3, reason),
  // Here the reason travels as reason, not as status_description, and the deadline becomes
  // work_end_date.
  return: (take, { reason, deadline: work_end_date }) =>
    change(take, { status: requests.return, reason, work_end_date }),
  stop: (take) => change(take, { status: requests.stopWork }),
  extend: ({ id: feedback_id, userId: user_id, taskId: task_id }, { reason: remark }) =>
    sure({ feedback_id, user_id, task_id, remark }, (sent) => $http.post('/global/overtimeFrozen', sent)),
})

/**
 * The number of payments is part of it, so a further instalment shows even where the status stays
 * the same: one payment more turns the final 1 into 2.
 */
const standingOf = ({ version, status, extend_time, revenue_details }: MerchantTake) =>
  `${version} ${status} ${extend_time} ${revenue_details.length}`
/** Whether the work has moved on since it was `shown`; it may have left the list altogether. */
const hasMovedOn = (shown: MerchantTake, now?: MerchantTake) => !now || standingOf(now) !== standingOf(shown)

/**
 * Sends what a merchant has decided. Afterwards, and after a refusal or a lost answer too, everything is read again:
 * `listed` is the same work as the list has it then.
 */
export function useDecisions(
  version: ReviewVersion,
  readAgain: () => Promise<unknown>,
  listed: (take: MerchantTake) => MerchantTake | undefined,
) {
  // The outer version is the set of calls, so the take's own version is renamed to read. It is the
  // one the merchant had on screen, not a newer one from the list.
  const change = ({ id: feedbackId, taskId, version: read }: MerchantTake, sent: Change) =>
    version.change({ taskId, feedbackId, version: read, ...sent })
  const sends = sendsWith((take, decided) => sure(decided, (sent) => change(take, sent)))
  const { busy, submit } = useSubmit(
    async (ask: () => Promise<ApiResponse<unknown>>, done?: string) => {
      $message.loading()
      const answer = await ask().finally($message.loaded)
      if (answer.success) void $message.success(done ?? answer.message)
      // Not awaited, so the reading does not hold up the answer. A rejected request does not get
      // this far, and readAgain is passed as recheck as well.
      void readAgain()
      return answer
    },
    { recheck: readAgain },
  )
  const { confirmed } = useIntention()
  /** Whether it is done. Work that has moved on without an answer must not be decided about again. */
  async function send(take: MerchantTake, ask: () => Promise<ApiResponse<unknown>>, done?: string) {
    // Without an answer the list decides, so it must have been read again by the time submit
    // resolves. If take had version 4 and the list now holds 5, or no longer holds the work, it
    // counts as done.
    const answer = await submit(ask, done)
    return answer ? answer.success : hasMovedOn(take, listed(take))
  }

  return {
    busy,
    hasMovedOn: (take: MerchantTake) => hasMovedOn(take, listed(take)),
    decide: (decision: keyof typeof sends, take: MerchantTake, given = nothing) =>
      send(take, () => sends[decision](take, given)),
    // The id and version of the take are among the confirmed fields, so equal amounts for two
    // works are still different fields. Of what comes back only intention_key is sent on, as
    // change adds the ids and the version itself. This uses the one useIntention of the
    // composable, whereas sure starts a new one for each call.
    settle: (take: MerchantTake, settlement: Settlement) =>
      send(
        take,
        () =>
          confirmed({ ...settlement, take: take.id, version: take.version }, ({ intention_key }) =>
            change(take, { ...settlement, intention_key }),
          ),
        settlement.status === requests.settle ? '结算成功' : undefined,
      ),
    evaluate: (take: MerchantTake, evaluateList: EvaluationItem[]) =>
      send(
        take,
        () =>
          sure({ feedbackId: take.id, evaluateList }, (sent) =>
            $http.post('/merchant/tasks/evaluateFeedbackUser', sent),
          ),
        '评价成功',
      ),
    // This concerns the talent, by userId, and is sent without an intention.
    regard: (take: MerchantTake, type: RelationChange) =>
      send(take, () => $http.get('/merchant/tasks/changeManagementRegardStatus', { userId: take.userId, type })),
  }
}
