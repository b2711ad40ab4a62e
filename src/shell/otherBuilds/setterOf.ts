/** Makes the functions by which pages change one field of the store each. */
export const setterOf =
  <State extends object>(state: State) =>
  <Key extends keyof State>(field: Key) =>
  (value: State[Key]) => {
    state[field] = value
  }
