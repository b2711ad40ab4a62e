const forgetters: (() => void)[] = []

/** What is remembered beside the database speaks of its records, and is forgotten when there are others. */
export const withTheData = (forget: () => void) => void forgetters.push(forget)

/** Another database has been opened, or this one begins afresh. */
export const forgetAll = () => forgetters.forEach((forget) => forget())
