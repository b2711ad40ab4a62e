/**
 * What pickers offer comes from the server, and hasn't come when the line was down at the wrong moment. Then it is asked
 * for again as soon as somebody opens an empty one.
 */
const missing = new Set<() => Promise<boolean>>()

/** `ask` tells whether it has arrived. */
export async function askUntilThere(ask: () => Promise<boolean>) {
  missing.delete(ask)
  if (!(await ask().catch(() => false))) missing.add(ask)
}

export const askForMissing = () => [...missing].forEach(askUntilThere)
