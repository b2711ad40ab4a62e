import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import type { ApiResponse, PageResult } from '@contract/envelope'
import type { MonthEntry } from '@contract/money'

interface Month<Bill> extends MonthEntry {
  /** Missing until the month has been read. */
  bills?: Bill[]
}

export interface BillSource<Bill> {
  /** The months that have bills, newest first. */
  months: () => Promise<ApiResponse<MonthEntry[]>>
  /** Every bill of a month. */
  bills: (month: string) => Promise<ApiResponse<PageResult<Bill>>>
}

const atOnce = 5
const newerAtOnce = 2

/** Where a month stands, newest first; one that isn't listed gives its place to the next newer one. */
export const placeOf = (months: MonthEntry[], month: string) =>
  Math.max(
    0,
    months.findLastIndex((one) => one.month >= month),
  )

const resultOf = <Result>(answer: Promise<ApiResponse<Result>>) =>
  answer.then(
    ({ success, result }) => (success ? result : undefined),
    () => undefined,
  )

/**
 * Bills by month. A stretch of months is open; it grows at its end as the user scrolls down and, after a jump to
 * an older month, at its top as they pull down. Months are read one after the other and filled by their name, and
 * whatever is asked next makes the answers still under way void.
 */
export function useBillMonths<Bill>(source: BillSource<Bill>) {
  const months = shallowRef<Month<Bill>[]>([])
  const first = ref(0)
  const end = ref(0)
  const status = ref<'idle' | 'loading' | 'failed'>('idle')
  const listed = ref(false)
  let waiting: string[] = []
  let question = 0

  async function read(next: string[]) {
    const mine = ++question
    waiting = next
    status.value = 'loading'
    for (let month = waiting[0]; month; month = waiting[0]) {
      const page = await resultOf(source.bills(month))
      if (mine !== question) return
      if (!page) return void (status.value = 'failed')
      months.value = months.value.map((one) => (one.month === month ? { month, bills: page.records } : one))
      waiting.shift()
    }
    status.value = 'idle'
  }

  const between = (from: number, to: number) => months.value.slice(from, to).map(({ month }) => month)

  /** Reads again what is open. It stays in sight until the answers are there. */
  async function load() {
    const mine = ++question
    waiting = []
    status.value = 'loading'
    const answer = await resultOf(source.months())
    if (mine !== question) return
    if (!answer) return void (status.value = 'failed')
    const top = first.value && months.value[first.value]?.month
    const known = new Map(months.value.map(({ month, bills }) => [month, bills]))
    const open = Math.max(end.value - first.value, atOnce)
    months.value = answer.map(({ month }) => ({ month, bills: known.get(month) }))
    first.value = top ? placeOf(answer, top) : 0
    end.value = Math.min(first.value + open, answer.length)
    listed.value = true
    await read(between(first.value, end.value))
  }

  function openAt(place: number) {
    first.value = place
    end.value = place + atOnce
    return load()
  }

  async function more() {
    if (status.value !== 'idle' || !listed.value) return
    const from = end.value
    end.value = Math.min(from + atOnce, months.value.length)
    await read(between(from, end.value))
  }

  /** What pulling the list down brings: newer months, or the newest ones anew. */
  async function refresh() {
    if (!first.value) return openAt(0)
    const from = first.value
    first.value = Math.max(0, from - newerAtOnce)
    await read([...between(first.value, from).reverse(), ...waiting])
  }

  const retry = () => (waiting.length ? read(waiting) : load())

  onScopeDispose(() => question++)

  return {
    months,
    shown: computed(() => months.value.slice(first.value, end.value).filter(({ bills }) => bills)),
    status,
    finished: computed(() => listed.value && end.value === months.value.length),
    load,
    openAt,
    more,
    refresh,
    retry,
  }
}
