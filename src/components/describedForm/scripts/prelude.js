/* Runs inside the interpreter, before the form's own script: gives it the names that it may call. */
globalThis.prepare = (call, names) => {
  delete globalThis.prepare
  const tell = (name, args) => {
    const told = call(name, JSON.stringify(args))
    return told === undefined ? undefined : JSON.parse(told)
  }

  for (const name of JSON.parse(names)) {
    const path = name.split('.')
    const last = path.pop()
    const place = path.reduce((object, step) => (object[step] ??= {}), globalThis)
    place[last] = (...args) => tell(name, args)
  }
  globalThis.isEmpty = (...args) => tell('isEmpty', args)

  const steps = 'year months day hour minute second add diff isBefore startOf endOf daysInMonth weekday from format'
  const dateOf = ({ time }) => {
    const date = { time, isMoment: () => true, valueOf: () => time ?? NaN, dateTime: () => new Date(time ?? NaN) }
    for (const step of steps.split(' ')) {
      date[step] = (...args) => {
        const result = tell('momentStep', [time, step, args])
        return typeof result === 'object' && result ? dateOf(result) : result
      }
    }
    return date
  }
  globalThis.moment = (input) =>
    dateOf(tell('momentFrom', [input instanceof Date ? { time: +input } : (input ?? null)]))
}
