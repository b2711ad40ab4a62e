/** Whether a record stands in one of these states. Nothing else compiles than a state that can be among them. */
export const isIn = <Known, State extends Known>(states: readonly State[], state: Known): boolean =>
  (states as readonly Known[]).includes(state)

/**
 * The states that a table puts into one of these groups. It names every state, so whoever adds one is asked where it
 * belongs, and has told all who ask for the group.
 */
export const statesIn = <State extends number, Group>(
  table: Readonly<Record<State, Group>>,
  ...groups: readonly NoInfer<Group>[]
): readonly State[] => (Object.keys(table).map(Number) as State[]).filter((state) => groups.includes(table[state]))

/** Whether what somebody has sent is one of the states, or kinds, that there are. */
export const isOneOf = <State>(known: readonly State[], value: unknown): value is State =>
  (known as readonly unknown[]).includes(value)
