const stories: (() => void)[] = []

/**
 * Part of what a new database begins with. A story that builds on another one imports something of it, and is
 * told after it.
 */
export const story = (tell: () => void) => void stories.push(tell)

export const tellStories = () => stories.forEach((tell) => tell())
