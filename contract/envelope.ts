/** The `code` that a banned user gets for whatever they ask. */
export const accountBanned = 423

/** Refuses a request whose signature is wrong, as one can be that was spoilt on its way. */
export const wronglySigned = '非法操作，签名效验失败！'

/** The answer of the main and the partner back end. */
export interface ApiResponse<Result = unknown> {
  success: boolean
  /** 200; 401, 403, 404, 500, 503 for errors. With 503, and with `accountBanned`, the app shows `message` by itself. */
  code: number
  message: string
  result: Result
}

export interface PageRequest {
  /** Counted from 1. */
  pageNo: number
  pageSize: number
}

export interface PageResult<Item> {
  records: Item[]
  total: number
  pages: number
  /** Page number, counted from 1. */
  current: number
  size: number
}

/** The answer of the statistics back end: `status` "0000" is success. */
export interface StatsResponse<Data = unknown> {
  status: string | number
  codemsg: string
  data: Data
}

export interface StatsList<Item> {
  list: Item[]
  total: number
}

/** One endpoint: what the app sends (query fields or JSON body) and what comes back. */
export interface Endpoint<Sent, Result> {
  sent: Sent
  answer: ApiResponse<Result>
}

export interface StatsEndpoint<Sent, Data> {
  sent: Sent
  answer: StatsResponse<Data>
}

export type Method = 'GET' | 'POST' | 'PUT' | 'DELETE'

/**
 * Every endpoint under its method and path, in one map that types both the app's HTTP client and the
 * local back end. Each subject adds its own part at the end of its own file, so nobody edits this one for it:
 *
 *     declare module '../envelope' {
 *       interface Api extends MoneyApi {}
 *     }
 */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type -- the subjects fill it
export interface Api {}

export type EndpointName = keyof Api & string
export type PathOf<M extends Method> = EndpointName extends infer Name
  ? Name extends `${M} ${infer Path}`
    ? Path
    : never
  : never
type At<Name> = Name extends keyof Api ? Api[Name] : never
export type Sent<Name extends string> = At<Name> extends { sent: infer S } ? S : never
export type Answer<Name extends string> = At<Name> extends { answer: infer A } ? A : never

/** Fields an endpoint takes although nobody has to send them. */
export type Nothing = Record<string, never>
