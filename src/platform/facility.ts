/**
 * Something the phone offers, in the form it has in a browser. A shell that runs the app natively
 * puts its own functions in place at start (`provideDevice({ vibrate })`); callers notice nothing.
 */
export function facility<Form extends object>(browser: Form) {
  const form = { ...browser }
  const calls = {} as Form
  for (const name of Object.keys(browser) as (keyof Form)[]) {
    const call = (...given: unknown[]) => (form[name] as (...given: unknown[]) => unknown)(...given)
    calls[name] = call as Form[typeof name]
  }
  return { ...calls, provide: (native: Partial<Form>) => void Object.assign(form, native) }
}
