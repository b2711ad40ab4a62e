/** For what nobody waits for, and what is asked again the next time. */
export const quietly = (work: Promise<unknown>) => void work.catch(() => {})
