/** `examineStatus`: how the merchant's review of a step stands. */
export const stepStatus = { fresh: 0, underReview: 1, passed: 2, returned: 3 } as const
export type StepStatus = (typeof stepStatus)[keyof typeof stepStatus]

/** One step of a task's requirements, or of the work that a talent hands in for them. */
export interface FeedbackStep {
  /** What the step asks for; may hold HTML. */
  content: string
  /** An example: one picture or video. */
  src?: string
  /** The editor's text box is open. */
  inputStatus?: boolean
  /** What is handed in: 0 text, 1 files, 2 a link. */
  feedbackType: 0 | 1 | 2
  /** It may stay without an answer. */
  optional?: boolean
  /** 1: the merchant reviews the work up to here before the talent goes on. */
  examineSelect: 0 | 1
  examineStatus: StepStatus
  /** The talent's text or link, or the comma-joined addresses of the files. */
  feedbackVal?: string
  /** The place of the last step that is open to the talent. */
  showStep?: number
}

/** How long the texts may be that a talent hands in. */
export const answerLimits = { content: 800, third_party_platform_account: 24 } as const

/** A link that a talent spreads, with what has come of it. */
export interface SharedLink {
  title?: string
  src: string
  browse?: number
  like_count?: number
  transmit?: number
}

export interface PromotionRequirements {
  commodity: string
  commodity_id: string
  commodity_index: number | ''
  attachments: string
  thumbUrl: string
  fileSuffix: string
}

export interface DistributionRequirements {
  platform: string
  platform_index: number
  store_name: string
  distribution_goods: string
  product_link: string
}

export interface AnnouncementRequirements {
  manufacture: string
  /** 0 the merchant provides the work, 1 the talent makes it, 2 it shows goods of the WeChat shop. */
  manufacture_index: 0 | 1 | 2
  commodity: string
  commodity_id: string
  commodity_index: number | ''
  product_link: string
}
