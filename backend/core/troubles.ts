/** The first ones are kept for tests, which nothing of the kind may escape. */
const troubles: unknown[] = []
const mostKept = 10

/** What nobody has foreseen is told in the log, where it mustn't stop what else is to be done. */
export function tellTrouble(what: string, error: unknown) {
  console.error(what, error)
  if (troubles.length < mostKept) troubles.push(error)
}

export const takeTroubles = () => troubles.splice(0)
