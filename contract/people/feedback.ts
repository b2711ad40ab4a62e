import type { Endpoint, PageRequest, PageResult } from '../envelope'

export const suggestionLimits = { text: 500, pictures: 3 }

export const platformComplaints = {
  text: 500,
  pictures: 3,
  types: [
    { value: 1, text: '虚假信息' },
    { value: 2, text: '未收到结款' },
    { value: 3, text: '新功能建议' },
    { value: 99, text: '其他' },
  ],
}

/** `state` of a suggestion, for the staff who read it. */
export const suggestionStates = { fresh: 0, read: 1, collected: 2 } as const
export type SuggestionState = (typeof suggestionStates)[keyof typeof suggestionStates]

/** `state` of a request for help. */
export const helpStates = { review: 0, accepted: 1, refused: 2 } as const
export type HelpState = (typeof helpStates)[keyof typeof helpStates]

/** What a user thinks of the app: a row of the table "WTFKB". */
export interface UserSuggestion {
  id: string
  /** The name of its kind, not a code. */
  feedback_type: string
  feedback_content: string
  /** Addresses joined by ",". */
  feedback_photos: string
  state: SuggestionState
  state_name: string
  /** Empty until staff have answered. */
  reply_content: string
  create_time: string
}

/** A suggestion as staff read it, with who has sent it. */
export interface ReadSuggestion extends UserSuggestion {
  photo: string
  phone: string
}

/** What a user has against the platform itself: a row of the table "TSYJB". */
export interface PlatformComplaint {
  id: string
  complaint_type: number
  complaint_type_name: string
  feedback_content: string
  complaint_image: { fileSrc: string; thumbUrl: string }[]
  /** 1 handled. */
  processing_status: number
  processing_status_name: string
  /** Empty until staff have answered. */
  reply_content: string
  create_by: string
  create_time: string
  update_time: string
}

/** Somebody asks for help for a person: a row of the tables "HZXX" and "HZXQ". */
export interface HelpRequest {
  id: string
  userid: string
  type_help: string
  type_help_name: string
  age: string
  help_express: string
  contact_number: string
  state: HelpState
  state_name: string
  /** 2: refused, for the reason in `denial_reasom`. */
  does_it_help: number
  denial_reasom: string
  create_time: string
}

export const helpLimits = { help_express: 1000 } as const

/** What the platform has done about a request for help: a row of the table "HZHF". */
export interface HelpReturnVisit {
  id: string
  mutual_aid_id: string
  return_visit_content: string
  create_time: string
}

export interface FeedbackApi {
  'POST /mine/problem/feedback': Endpoint<
    Pick<UserSuggestion, 'feedback_type' | 'feedback_content' | 'feedback_photos'> & { code: 'WTFKB' },
    null
  >
  /** What users suggest, for staff. They change it in the table "WTFKB". */
  'POST /operation/user/suggest': Endpoint<
    PageRequest & { state: SuggestionState; search: string },
    PageResult<UserSuggestion>
  >
  'POST /operation/user/suggest/info': Endpoint<{ id: string }, ReadSuggestion>
  'POST /complaints_reports/save_complaints_reports': Endpoint<
    Pick<PlatformComplaint, 'complaint_type' | 'feedback_content'> & { complaint_image: string[] },
    null
  >
  /** Pictures for the user's album. */
  'POST /qel_project/public/addAlbum': Endpoint<{ parent_id: string; urls: string[] }, null>
  /** A post; its text may be empty. */
  'POST /qel_project/public/addDynamic': Endpoint<{ parent_id: string; description: string; urls: string[] }, null>
}

declare module '../envelope' {
  interface Api extends FeedbackApi {}
}

declare module '../forms/tables' {
  interface TableRecords {
    WTFKB: UserSuggestion
    TSYJB: PlatformComplaint
    HZXX: HelpRequest
    HZXQ: HelpRequest
    HZHF: HelpReturnVisit
  }
}
