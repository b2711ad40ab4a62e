/** Whether a value that may be anything belongs to a group, such as the states in which something can be done. */
export const isIn = <Member>(group: readonly Member[], value: unknown): value is Member =>
  (group as readonly unknown[]).includes(value)
