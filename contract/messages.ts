import type { Endpoint, Nothing, PageRequest, PageResult } from './envelope'

/** `task_state` of a card. */
export const cardStates = { open: 0, done: 1, overdue: 2, doneLate: 3 } as const
export type CardState = (typeof cardStates)[keyof typeof cardStates]
/** Its time was over before anything was done. */
export const lateStates: readonly CardState[] = [cardStates.overdue, cardStates.doneLate]

/** `task_object` of a card: whom it is about. */
export const cardObjects = { system: '1', customer: '2' } as const

/** Titles and buttons by which the app knows what a card is about. */
export const cardTitles = { indicators: '确认指标', healthReview: '健康问题审核', noteReview: '笔记审核' } as const
export const cardButtons = { confirm: '确认', review: '去审核' } as const

/** One thing that the platform asks a user to do, and how its button leads there. */
export interface ProcessingCenterCard {
  id: string
  title: string
  profile_picture: string
  task_object: string
  task_content: string
  task_start_time: string
  task_end_time: string | null
  completion_time: string | null
  /** 1: the time left is shown. */
  task_timeframe: number
  task_state: CardState
  /** 1 done; anything else is still open. */
  complete_status: number
  button_name: string
  /** "3": neither a press nor a view finishes the card; "4": the path is a page of the mini program. */
  button_type: string
  /** A page, a tab, an address, or JSON that describes another app. */
  button_path: string
  /** "1": done when the app says so; "2": done when the server finds it done. */
  result_verification_method: string
  /** A server path that hears of the press, with what it gets besides the card's id (JSON). */
  trigger_interface_button: string
  trigger_interface_parameters_button: string
  /** The rule that has produced the card. */
  trigger_id: string
  /** JSON: `pop_flag`, `progress_bar`, `under_num`, `stop_num`, `language`, `customer_phone`. */
  front_end_parameters: string
  /** JSON: what the button's target works with. */
  interface_parameter_transmission: string
  /** 1: `help_article_id` explains how it is done. */
  show_help: number
  help_article_id: string
}

/** Cards with these paths are worked on in a popup of their own. */
export const cardPopups = ['/pages/tabBar/message/index', '/pages_message/feedbackDetails']

/** What a card asked for is done: its button asks for nothing any more, and still leads to the page. */
export const asDone = <T extends ProcessingCenterCard>(card: T): T =>
  card.result_verification_method === '2' && card.button_path && !cardPopups.includes(card.button_path)
    ? { ...card, button_name: '查看' }
    : card

export interface CardPage extends PageResult<ProcessingCenterCard> {
  /** Open cards about customers, and all other open ones. */
  friend_count: number
  other_count: number
}

/** This month's cards. */
export interface CardStatistics {
  all_count: number
  completion_count: number
  pengding_count: number
  /** Per cent that were done in time. */
  completion_rate: number
}

/** The customers to follow up today. */
export interface TrackSummary {
  total_quantity: number
  completion_quantity: number
  pending_quantity: number
  should_completion_quantity: number
  completion_rate: number
}

/** `sms_code` of a notification. */
export const messageKinds = { work: 'rwzx', user: 'yhxx' } as const
export type MessageKind = (typeof messageKinds)[keyof typeof messageKinds]

/** A notification. */
export interface SmsMessage {
  id: string
  receiver: string
  title: string
  content: string
  create_time: string
  is_have_read: boolean | number
  /** JSON: a list of `SmsButton`, of which the first counts. */
  buttons: string
  /** JSON: the parameters of the page that the button opens. */
  param: string
}

export interface SmsButton {
  text: string
  /** The route name of a page; empty or "button_content" for none. */
  content: string
}

export interface StationMessage {
  id: string
  title: string
  isHaveRead?: number
  [field: string]: unknown
}

export interface MessagesApi {
  'GET /task_processing_center/page_list': Endpoint<
    PageRequest & { type?: number; task_content?: string; beginner?: 1 },
    CardPage
  >
  'GET /task_processing_center/query_task_center_statistics': Endpoint<Nothing, CardStatistics>
  'GET /task_processing_center/query_today_need_track_customer': Endpoint<{ staff_id: string }, TrackSummary>
  'GET /task_processing_center/query_pending_quantity': Endpoint<Nothing, number>
  /** Answers which of the cards are done now. */
  'POST /task_processing_center/updateById': Endpoint<
    { ids: string[]; complete_equipment?: string; customer_service_id?: string },
    string[]
  >
  /** Gives a newcomer the first cards. */
  'POST /user/create_task': Endpoint<Nothing, null>
  'POST /customer/service/public/add_moment_task': Endpoint<
    { popular_science_id: string; user_id: string; id: string },
    null
  >

  'POST /sms/type': Endpoint<
    { page: number; page_size: number; sms_code: string; receiver: string },
    PageResult<SmsMessage>
  >
  /** The kinds with unread messages. */
  'POST /sms/type/count': Endpoint<{ receiver: string }, { code: string; total: number }[]>
  'POST /sms/clear/unread': Endpoint<{ receiver: string }, null>
  'POST /sms/read': Endpoint<{ receiver: string; id: string }, null>
  'GET /message/sysSms/pageList': Endpoint<PageRequest & { receiver: string; code: string }, PageResult<StationMessage>>
  'GET /message/sysSms/template': Endpoint<Nothing, { title: string; badge: number }[]>
  'POST /message/sysSms/isHaveRead': Endpoint<{ id: string; is_have_read: number }, null>
}

declare module './envelope' {
  interface Api extends MessagesApi {}
}
