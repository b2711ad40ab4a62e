/** Whether a record stands in one of these states. Nothing else compiles than a state that can be among them. */
export const isIn = <Known, State extends Known>(states: readonly State[], state: Known): boolean =>
  (states as readonly Known[]).includes(state)

/** Whether what somebody has sent is one of the states, or kinds, that there are. */
export const isOneOf = <State>(known: readonly State[], value: unknown): value is State =>
  (known as readonly unknown[]).includes(value)
