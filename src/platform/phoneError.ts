/** Why the phone did not do it. `cancelled`: the user changed their mind, so there is nothing to tell them. */
export class PhoneError extends Error {
  constructor(
    readonly errMsg: string,
    readonly cancelled = false,
    /** The phone's own number for the cause, where it has one. */
    readonly code?: number,
  ) {
    super(errMsg)
  }
}

export const cancelled = () => new PhoneError('已取消', true)
