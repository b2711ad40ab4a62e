/** What whoever runs the back end may change without touching the code: a variable of the environment. */
export const setting = (name: string, otherwise: string) => process.env[name] || otherwise
