import type { TaskComplaint } from '../disputes/complaints'
import type { Endpoint, PageRequest, PageResult } from '../envelope'
import type { MerchantTake } from './reviews'

/** As many stars, of five, are a good evaluation. */
export const goodFrom = 4

/** A reply in the thread under an evaluation. */
export interface CommentReply {
  id: string
  /** The evaluation that the thread hangs under. */
  topLevelId: string
  /** 2 for a reply to an evaluation. */
  level: number
  content: string
  createTime: string
  replyUserUserId: string
  replyUserUserName: string
  replyUserUserAvatar: string
  /** Whom it answers; empty when it answers nobody in particular. */
  respondentUserId: string | null
  respondentUserName: string | null
  respondentUserAvatar: string | null
}

export interface Evaluation {
  id: string
  /** The evaluator. */
  avatar: string
  nickname: string
  time: string
  starRating: number
  content: string
  /** Addresses of pictures and videos, comma-joined. */
  attachment: string
  /** Its first replies; `size` is how many were asked for. */
  childPage?: PageResult<CommentReply>
}

type Respondent = Pick<CommentReply, 'respondentUserId' | 'respondentUserName' | 'respondentUserAvatar'>

export const longestReply = 500

export interface EvaluationsApi {
  /**
   * With `tabType` 3 the task's evaluations; `eType` 0 all, 1 good, 2 middling, 3 bad. For its merchant also what
   * can be decided for many at once: 0 applications, 1 submissions, 4 pays to evaluate; 5 all talents, 2 complaints.
   */
  'GET /merchant/tasks/findTaskUserByStatus': Endpoint<
    PageRequest & { taskId: string; tabType: number; eType: number },
    PageResult<Evaluation> | PageResult<MerchantTake> | PageResult<TaskComplaint>
  >
  'GET /common/tasks/findCommentReplyRecord': Endpoint<
    PageRequest & { topLevelId: string; level: 2; type: 2 },
    PageResult<CommentReply>
  >
  /** `userType` 1 writes as a talent, 2 as a merchant. */
  'GET /common/tasks/replyToComplaint': Endpoint<
    Partial<Respondent> & {
      topLevelId: string
      replyContent: string
      /** Not sent for a complaint. */
      content?: string
      /** Proofs for a complaint, comma-joined. */
      picture?: string
      userType: number
      /** Both are 2 for an evaluation, 1 for a complaint. */
      type: number
      level: number
    },
    null
  >
}

declare module '../envelope' {
  interface Api extends EvaluationsApi {}
}
