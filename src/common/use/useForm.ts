import { computed, inject, nextTick, provide, reactive, ref, watch, type InjectionKey, type Ref } from 'vue'
import { showToast } from '@/platform/overlay'
import { askBeforeLeaving, usePage } from '@/platform/page'
import { $message } from '../service/message'
import { $cache } from '../util/MinCache'
import { useFilesCheck } from './useFiles'
import { useIntention } from './useIntention'

interface Kept {
  typed: Record<string, unknown>
  over?: Record<string, unknown>
}
declare module '@/common/util/MinCache' {
  interface CachedValues {
    /** What was typed into the form of a page, and the stored record that it was typed over. */
    [form: `typed ${string}`]: Kept
  }
}

/** What is wrong, by field. A field that is fine has nothing, or anything false. */
export type Problems = Record<string, string | false | undefined>

interface Options<Values> {
  /** In the order in which the user is led to them. */
  checks?: (values: Values) => Problems
  /** Tells this form from others of the same page: the id of the record that is edited. */
  about?: string
  /** The field that says what kind of record it is: what was typed for another kind doesn't come back over a stored one. */
  kind?: keyof Values & string
  /**
   * The fields have nothing to do with each other: what was typed into one stays, whatever has become of the others on the
   * server meanwhile.
   */
  apart?: boolean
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

/**
 * Marks what is wrong in the rows of a form, once somebody has tried to go on, and leads to the uppermost of them. `useForm`
 * has it; steps of a longer form, which share their values, bring checks of their own.
 */
export function useChecks(checks: () => Problems) {
  const tried = ref(false)
  const problems = computed(() => (tried.value ? checks() : {}))
  const rows: FormState['rows'] = new Map()
  provide(formKey, { problems, rows })

  function check() {
    tried.value = true
    const wrong = Object.entries(problems.value).filter(([, text]) => text)
    if (!wrong.length) return true
    const [[name, problem]] = wrong as [[string, string]]
    if (!rows.has(name)) $message.error(problem)
    const marked = wrong.flatMap(([name]) => rows.get(name) ?? [])
    const isAbove = (one: HTMLElement, other: HTMLElement) =>
      one.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING
    const first = marked.find((row) => marked.every((other) => row === other || isAbove(row, other)))
    void nextTick(() => first?.scrollIntoView({ block: 'center', behavior: 'smooth' }))
    return false
  }
  return { tried, check }
}

const keyOf = (path: string, about: string) => `typed ${path} ${about}` as const

function keep(key: ReturnType<typeof keyOf>, kept: Kept, days = 7) {
  if (Object.keys(kept.typed).length) $cache.set(key, kept, days * 86_400)
  else $cache.delete(key)
}

/**
 * One field of a form that is written on a page of its own. What is typed there joins the form's copy on the phone at
 * once, so that it comes back with the form whichever of the two pages is lost.
 */
export function useFieldOfForm<Value>(form: { path: string; about: string }, name: string, begin: Value) {
  const key = keyOf(form.path, form.about)
  const { typed = {}, over } = $cache.get(key) ?? {}
  const value = ref(name in typed ? typed[name] : begin) as Ref<Value>
  watch(value, (now) =>
    keep(key, { typed: now === begin && !(name in typed) ? typed : { ...typed, [name]: now }, over }),
  )
  return value
}

const only = <Fields extends object>(fields: Fields, isWanted: (name: string) => boolean) =>
  Object.fromEntries(Object.entries(fields).filter(([name]) => isWanted(name))) as Partial<Fields>
const textOf = (value: unknown) => JSON.stringify(value)
const copyOf = <Value>(value: Value): Value => JSON.parse(textOf(value))
/** The name under which the phone remembers what the record's state was; no field is called so. */
const stateName = '(state)'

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
 * A form for a record that is there already gets it with `fill`, which keeps what the user has typed meanwhile. What the
 * phone has kept of an earlier visit belongs to the record as it was then, and ends once the server has another.
 */
export function useForm<Values extends object>(
  begin: Values,
  {
    checks = () => ({}),
    about = '',
    kind,
    apart = false,
    secret = [],
    question = '您填写的内容还没有保存，确定离开吗？',
    keptDays,
  }: Options<Values> = {},
) {
  const { path } = usePage().record
  const key = keyOf(path, about)
  const values = reactive(begin) as Values
  const before = ref(copyOf(begin)) as Ref<Values>

  const changes = computed(() => {
    const names = Object.keys(values) as (keyof Values & string)[]
    return Object.fromEntries(
      names.filter((name) => textOf(values[name]) !== textOf(before.value[name])).map((name) => [name, values[name]]),
    ) as Partial<Values>
  })
  const changed = computed(() => Object.keys(changes.value).length > 0)

  /** What an earlier visit has typed, until the stored record is known. */
  let earlier = $cache.get(key) as { typed: Partial<Values>; over?: Kept['over'] } | null
  let kept = earlier?.typed
  if (kept) {
    Object.assign(values, kept)
    showToast({ title: '已恢复您上次填写的内容' })
  }
  const withoutSecrets = (fields: object) =>
    only(fields as Record<string, unknown>, (name) => !secret.includes(name as keyof Values & string))
  /** The record as the server has it, once it is known. */
  const record = ref<Kept['over']>()
  watch(
    [changes, record],
    ([typed, over]) => keep(key, { typed: withoutSecrets(typed), over: over ?? earlier?.over }, keptDays),
    { deep: true },
  )

  /** The record isn't any more what an earlier visit has typed this for. */
  function forget(typed: Partial<Values>, stored: Partial<Values>) {
    const ended = Object.entries(typed) as [keyof Values & string, unknown][]
    for (const [name, text] of ended) {
      // What was typed since the page was opened stays.
      if (textOf(values[name]) !== textOf(text)) continue
      if (name in before.value) values[name] = copyOf(before.value[name])
      else delete values[name]
    }
    const isLost = ended.some(([name, text]) => textOf(stored[name]) !== textOf(text))
    if (isLost) showToast({ title: '内容已有更新，请以最新内容为准' })
    kept = kept && only(kept, (name) => !(name in typed))
  }

  const { tried, check: isSound } = useChecks(() => checks(values))
  const filesArrived = useFilesCheck()
  // A form that comes back after a lost answer would otherwise act a second time. Secrets are not to lie on the phone.
  const { confirmed, renew } = useIntention(secret.length ? undefined : `${path} ${about}`)

  /** Whether the form can be sent, its files included. If not, the user sees why. */
  const check = () => isSound() && filesArrived()

  /** The server has it now: nothing is asked on leaving, and the phone forgets its copy. */
  function saved() {
    before.value = copyOf(values)
    tried.value = false
    // What it has made of this is known once it is read again.
    record.value = undefined
    earlier = null
    $cache.delete(key)
    renew()
  }

  function propose(given: Partial<Values>) {
    // A field that was emptied looks untouched until the stored text is known.
    const typed = copyOf({ ...kept, ...changes.value })
    kept = undefined
    before.value = { ...before.value, ...copyOf(given) }
    Object.assign(values, copyOf(given), typed)
  }

  askBeforeLeaving(() => changed.value && question, saved)

  return {
    values,
    /** Something differs from what the form began with. */
    changed,
    /**
     * What does. Of a record that is one person's own nothing else is sent: it would take back what they have changed on
     * another phone.
     */
    changes,
    check,
    /** Sends what acts once, as `useIntention` does, also when the page was lost before the answer came. */
    confirmed,
    saved,
    /** The record as the server has it. `state` tells of changes that its fields don't show, such as a decision. */
    fill(stored: Partial<Values>, state?: unknown) {
      const now: Record<string, unknown> = copyOf({ ...withoutSecrets(stored), [stateName]: state })
      const { over = {}, typed = {} as Partial<Values> } = earlier ?? {}
      const others = Object.keys(now).filter((name) => name in over && textOf(over[name]) !== textOf(now[name]))
      const isOtherKind = kind && kind in typed && textOf(typed[kind]) !== textOf(stored[kind])
      if (others.length || isOtherKind) forget(apart ? only(typed, (name) => others.includes(name)) : typed, stored)
      earlier = null
      propose(stored)
      record.value = { ...record.value, ...now }
    },
    /** What the form fills in by itself: nothing that the user could lose, nor anything that ends what they have typed. */
    propose,
  }
}
