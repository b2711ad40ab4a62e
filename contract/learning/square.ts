import type { Endpoint, PageRequest, PageResult } from '../envelope'

/** A video of the square. */
export interface SquareVideo {
  id: string
  src: string
  /** Its cover. */
  srcImg: string
  title: string
  msg: string
}

export interface SquareApi {
  'GET /square/videoPage': Endpoint<PageRequest, PageResult<SquareVideo>>
}

declare module '../envelope' {
  interface Api extends SquareApi {}
}
