/** Whether a record stands in one of these states. Nothing else compiles than a state that can be among them. */
export const isIn = <Known, State extends Known>(states: readonly State[], state: Known): boolean =>
  (states as readonly Known[]).includes(state)
