import { computed, inject, nextTick, provide, reactive, ref, watch, type InjectionKey, type Ref } from 'vue'
import { showToast } from '@/platform/overlay'
import { askBeforeLeaving, usePage } from '@/platform/page'
import { $message } from '../service/message'
import { $cache } from '../util/MinCache'
import { useFilesCheck } from './useFiles'
import { useIntention } from './useIntention'

declare module '@/common/util/MinCache' {
  interface CachedValues {
    /** What was typed into the form of a page. */
    [form: `typed ${string}`]: object
  }
}

/** What is wrong, by field. A field that is fine has nothing, or anything false. */
export type Problems = Record<string, string | false | undefined>

interface Options<Values> {
  /** In the order in which the user is led to them. */
  checks?: (values: Values) => Problems
  /** Tells this form from others of the same page: the id of the record that is edited. */
  about?: string
  /** Fields that the phone must not remember, such as codes and passwords. */
  secret?: (keyof Values & string)[]
  /** What is asked before a half-filled form is left. With false the page asks by itself. */
  question?: string | false
  /** How long the phone remembers it; a week. People come back to most forms after days, hardly after weeks. */
  keptDays?: number
}

interface FormState {
  problems: Readonly<Ref<Problems>>
  rows: Map<string, HTMLElement>
}
const formKey: InjectionKey<FormState> = Symbol('form')
/** The form that a row stands in; rows can also stand alone. */
export const useFormAround = () => inject(formKey, undefined)

const keyOf = (path: string, about: string) => `typed ${path} ${about}` as const

function keep(key: ReturnType<typeof keyOf>, typed: object, days = 7) {
  if (Object.keys(typed).length) $cache.set(key, typed, days * 86_400)
  else $cache.delete(key)
}

/**
 * One field of a form that is written on a page of its own. What is typed there joins the form's copy on the phone at
 * once, so that it comes back with the form whichever of the two pages is lost.
 */
export function useFieldOfForm<Value>(form: { path: string; about: string }, name: string, begin: Value) {
  const key = keyOf(form.path, form.about)
  const typed = ($cache.get(key) ?? {}) as Record<string, Value>
  const value = ref(name in typed ? typed[name] : begin) as Ref<Value>
  watch(value, (now) => keep(key, now === begin && !(name in typed) ? typed : { ...typed, [name]: now }))
  return value
}

const textOf = (value: unknown) => JSON.stringify(value)
const copyOf = <Value>(value: Value): Value => JSON.parse(textOf(value))

/**
 * A form that loses nothing. What was typed survives a reload and a lost page, the user is asked before leaving it
 * half-filled, and is led to the first problem:
 *
 *     const form = useForm({ nickname: '', gender: 0 }, { checks: ({ nickname }) => ({ nickname: !nickname && '请输入姓名' }) })
 *     const { busy, submit } = useSubmit(async () => {
 *       if (!form.check()) return false
 *       const answer = await form.confirmed({ ...form.values }, (sent) => $http.post('/resume/saveResume', sent))
 *       if (answer.success) form.saved()
 *       return answer
 *     })
 *
 *     <TextRow v-model="form.values.nickname" name="nickname" label="姓名" required />
 *
 * A form for a record that is there already gets it with `fill`, which keeps what the user has typed meanwhile.
 */
export function useForm<Values extends object>(
  begin: Values,
  {
    checks = () => ({}),
    about = '',
    secret = [],
    question = '您填写的内容还没有保存，确定离开吗？',
    keptDays,
  }: Options<Values> = {},
) {
  const { record } = usePage()
  const key = keyOf(record.path, about)
  const values = reactive(begin) as Values
  const before = ref(copyOf(begin)) as Ref<Values>

  const changes = computed(() => {
    const names = Object.keys(values) as (keyof Values & string)[]
    return Object.fromEntries(
      names.filter((name) => textOf(values[name]) !== textOf(before.value[name])).map((name) => [name, values[name]]),
    ) as Partial<Values>
  })
  const changed = computed(() => Object.keys(changes.value).length > 0)

  let kept = $cache.get(key) as Partial<Values> | null
  if (kept) {
    Object.assign(values, kept)
    showToast({ title: '已恢复您上次填写的内容' })
  }
  watch(
    changes,
    (typed) => {
      const open = Object.entries(typed).filter(([name]) => !secret.includes(name as keyof Values & string))
      keep(key, Object.fromEntries(open), keptDays)
    },
    { deep: true },
  )

  const tried = ref(false)
  const problems = computed(() => (tried.value ? checks(values) : {}))
  const rows: FormState['rows'] = new Map()
  provide(formKey, { problems, rows })

  const filesArrived = useFilesCheck()
  // A form that comes back after a lost answer would otherwise act a second time. Secrets are not to lie on the phone.
  const { confirmed, renew } = useIntention(secret.length ? undefined : `${record.path} ${about}`)

  /** Whether the form can be sent, its files included. If not, the user sees why. */
  function check() {
    tried.value = true
    const [name, problem] = Object.entries(problems.value).find(([, text]) => text) ?? []
    if (!name || !problem) return filesArrived()
    const row = rows.get(name)
    if (row) void nextTick(() => row.scrollIntoView({ block: 'center', behavior: 'smooth' }))
    else $message.error(problem)
    return false
  }

  /** The server has it now: nothing is asked on leaving, and the phone forgets its copy. */
  function saved() {
    before.value = copyOf(values)
    tried.value = false
    $cache.delete(key)
    renew()
  }

  askBeforeLeaving(() => changed.value && question, saved)

  return {
    values,
    /** Something differs from what the form began with. */
    changed,
    check,
    /** Sends what acts once, as `useIntention` does, also when the page was lost before the answer came. */
    confirmed,
    saved,
    fill(stored: Partial<Values>) {
      // A field that was emptied looks untouched until the stored text is known.
      const typed = copyOf({ ...kept, ...changes.value })
      kept = null
      before.value = { ...before.value, ...copyOf(stored) }
      Object.assign(values, copyOf(stored), typed)
    },
  }
}
