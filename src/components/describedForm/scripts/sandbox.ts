import {
  newQuickJSWASMModuleFromVariant,
  newVariant,
  shouldInterruptAfterDeadline,
  type QuickJSContext,
  type QuickJSSyncVariant,
} from 'quickjs-emscripten-core'
import variant from '@jitl/quickjs-wasmfile-release-sync'
import { moment } from '@/common/util/moment'
import { isEmpty } from '@/common/util/empty'
import prelude from './prelude.js?raw'

/** What a script may call, under the names by which it knows them. A point leads into an object: "$Router.push". */
export type Operations = Record<string, (...args: never[]) => unknown>

/** Scripts set a few values. One that takes longer has lost its way; a slow phone needs a while for its first. */
const limits = { ms: 1000, memoryLimitBytes: 16 * 1024 * 1024, maxStackSizeBytes: 256 * 1024 }

type DateMethod = 'add' | 'format'

/** Dates cross the border as their milliseconds; `null` is one that could not be read. */
const timeOf = (value: unknown) =>
  typeof value === 'object' && value && 'time' in value ? ((value.time as number | null) ?? NaN) : value

function momentStep(time: number | null | undefined, method: string, args: unknown[]) {
  const date = moment(time ?? NaN)
  if (!Object.hasOwn(Object.getPrototypeOf(date) as object, method)) throw new Error(`moment has no "${method}"`)
  const result: unknown = (date[method as DateMethod] as (...given: unknown[]) => unknown)(...args.map(timeOf))
  return result instanceof Date ? { time: result.getTime() } : result
}

const always: Operations = {
  isEmpty: (value: unknown, fallback?: never) => isEmpty(value, fallback),
  momentFrom: (input: unknown) => moment(timeOf(input) as string),
  momentStep,
}

/** The one function that crosses the border. Texts go in and come out, so no object of the page is ever handed over. */
const bridge = (vm: QuickJSContext, operations: Operations) =>
  vm.newFunction('call', (name, given) => {
    const operation = vm.getString(name)
    if (!Object.hasOwn(operations, operation)) throw new Error(`"${operation}" is no operation of this form.`)
    const result: unknown = operations[operation]!(...(JSON.parse(vm.getString(given)) as never[]))
    const told = result instanceof Promise ? undefined : JSON.stringify(result)
    return told === undefined ? vm.undefined : vm.newString(told)
  })

/**
 * An interpreter of its own for scripts that come with a form. They see the language itself and the operations they
 * are given, and neither the page nor its storage, the network or the session. Each run begins with nothing.
 */
export async function openSandbox(interpreter: QuickJSSyncVariant) {
  // What scripts hold isn't counted by the interpreter itself: only a memory with an end keeps them from taking all.
  const wasmMemory = new WebAssembly.Memory({ initial: 256, maximum: 512 })
  const quickjs = await newQuickJSWASMModuleFromVariant(newVariant(interpreter, { wasmMemory }))

  /** Answers with what the script returns; throws what it throws. */
  return function run(script: string, given: Operations): unknown {
    const operations = { ...given, ...always }
    const interruptHandler = shouldInterruptAfterDeadline(Date.now() + limits.ms)
    const runtime = quickjs.newRuntime({ ...limits, interruptHandler })
    const vm = runtime.newContext()
    try {
      const call = bridge(vm, operations)
      const prepare = vm.unwrapResult(vm.evalCode(prelude))
      const names = vm.newString(JSON.stringify(Object.keys(given)))
      const time = vm.newNumber(limits.ms)
      vm.unwrapResult(vm.callFunction(prepare, vm.undefined, call, names, time)).dispose()
      for (const handle of [call, prepare, names, time]) handle.dispose()
      const result = vm.unwrapResult(vm.evalCode(`new Function(${JSON.stringify(script)})()`))
      const value: unknown = vm.dump(result)
      result.dispose()
      return value
    } finally {
      vm.dispose()
      runtime.dispose()
    }
  }
}

export const openBrowserSandbox = async () => {
  const { default: wasmLocation } = await import('@jitl/quickjs-wasmfile-release-sync/wasm?url')
  return openSandbox(newVariant(variant, { wasmLocation }))
}
