import { isEmpty } from '@/common/util/empty'
import { $message } from '@/services'
import type { FormField, TableInfo } from '@contract/forms/descriptions'
import { byOpening, type Cause, type useBehaviour } from '../behaviour'
import type { SheetState } from '../state'
import { useOperations } from './operations'

let sandbox: Promise<Awaited<ReturnType<(typeof import('./sandbox'))['openBrowserSandbox']>>> | undefined

/** The interpreter comes with the first form that has a script; after a lost line it is asked for again. */
function openSandbox() {
  sandbox ??= import('./sandbox')
    .then(({ openBrowserSandbox }) => openBrowserSandbox())
    .catch((error) => {
      sandbox = undefined
      throw error
    })
  return sandbox
}

const hasScript = ({ tableInfo, formFields, listButtons = [], elementsConfig = [] }: TableInfo) =>
  !isEmpty(tableInfo.fontScript) ||
  formFields.some(({ children }) => children.some(({ inputEventScript }) => !isEmpty(inputEventScript))) ||
  listButtons.some(({ backScript }) => !isEmpty(backScript)) ||
  elementsConfig.some(({ frontScript }) => !isEmpty(frontScript))

/** Scripts that write fields can set off each other for ever; such a chain ends here. */
const longestChain = 20

/** Runs what a description tells its form to do, as the server wrote it and out of reach of the page. */
export function useScripts(state: SheetState, behaviour: ReturnType<typeof useBehaviour>, back: () => void) {
  const operations = useOperations(state, behaviour, { run: runField, back })

  async function run(script: string | undefined, cause: Cause = { depth: 0 }): Promise<unknown> {
    if (!script || isEmpty(script)) return undefined
    return (await openSandbox())(script, operations({ ...cause, depth: cause.depth + 1 }))
  }

  /** A fault in a script is for whoever wrote it, and the form goes on. */
  const runQuietly = (script: string | undefined, about: unknown, cause: Cause) =>
    run(script, cause).catch((error: unknown) => console.warn('A script of the form failed:', error, about))

  function runField(field: FormField, cause: Cause, condition = 'form') {
    if (!field.inputEventCondition?.includes(condition)) return
    if (cause.depth < longestChain) void runQuietly(field.inputEventScript, field, cause)
    else console.warn('Scripts of the form set off each other without an end:', field)
  }

  return {
    runField,
    runTable: () => runQuietly(state.tableInfo.fontScript, state.tableInfo, byOpening),
    /** What has to happen before a save. It may throw, which stops the save. */
    async runBeforeSaving(script?: string) {
      if (isEmpty(script)) return undefined
      await openSandbox().catch(() => $message.error('加载失败，请检查网络后重试'))
      return run(script)
    },
    prepare: () => hasScript(state.info) && void openSandbox().catch(() => {}),
  }
}
