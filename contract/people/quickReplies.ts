import type { Endpoint, Nothing } from '../envelope'

/** A phrase that a user answers with again and again. */
export interface QuickReplyQuote {
  id: string
  content: string
  /** Its place in the list, counted from 1. */
  sort: number
}

export const longestQuickReply = 200

export interface QuickRepliesApi {
  'GET /complaints/quickReplyQuotesList': Endpoint<Nothing, QuickReplyQuote[]>
  /** Puts them in another order. */
  'POST /complaints/updateQuickReplyQuotesListById': Endpoint<
    { updateList: { id: string; name: string; sort: number }[] },
    boolean
  >
  'POST /complaints/saveQuickReplyQuotes': Endpoint<{ content: string }, null>
  'POST /complaints/updateQuickReplyQuotesById': Endpoint<{ id: string; content: string }, null>
  'POST /complaints/deleteQuickReplyQuotesById': Endpoint<{ id: string }, null>
}

declare module '../envelope' {
  interface Api extends QuickRepliesApi {}
}
