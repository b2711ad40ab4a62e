/** A request turned down for a reason its sender can understand. Nothing it has written stays. */
export class Refusal extends Error {
  constructor(
    message: string,
    readonly code: number,
    readonly status: 200 | 401 | 403 | 404 | 500 = 200,
  ) {
    super(message)
  }
}

/**
 * Turns the request down. With code 503 the app shows the text by itself; where the page shows the
 * answer's message, give 400, so that nobody reads it twice.
 */
export function refuse(text: string, code = 503): never {
  throw new Refusal(text, code)
}

/** For what no page asks in this way. */
export function refuseUnknown(code?: number): never {
  refuse('操作没有完成，请返回后重试。', code)
}

/** For what needs a user: the app forgets its session and shows the sign-in page. */
export function signInFirst(): never {
  throw new Refusal('登录已失效，请重新登录。', 401, 401)
}
