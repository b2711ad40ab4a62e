/* Runs inside the interpreter, before the form's own script: gives it the names that it may call. */
globalThis.prepare = (call, names, time) => {
  delete globalThis.prepare
  limitSteps(Date.now() + time)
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

/**
 * The interpreter looks at the clock once in thousands of steps, and one step can sort or join a million values. Such a
 * step looks for itself: past the end it begins a loop without one, out of which the interpreter takes the script.
 */
function limitSteps(end) {
  const { now } = Date
  const { apply } = Reflect
  const limited = (work) =>
    function (...given) {
      while (now() > end);
      return apply(work, this, given)
    }
  for (const kind of [Array, String, RegExp, Map, Set, Object, Uint8Array.__proto__]) {
    for (const place of [kind, kind.prototype]) {
      const known = Object.getOwnPropertyDescriptors(place)
      for (const name of Reflect.ownKeys(known)) {
        const { value, writable } = known[name]
        if (typeof value === 'function' && name !== 'constructor')
          Object.defineProperty(place, name, { value: limited(value), writable })
      }
    }
  }
  JSON.stringify = limited(JSON.stringify)
  JSON.parse = limited(JSON.parse)
}
