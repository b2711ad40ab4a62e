/** Told to whoever starts the back end, instead of a stack trace. */
export class StartProblem extends Error {}
