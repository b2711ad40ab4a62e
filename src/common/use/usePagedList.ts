import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { onLook, useQuestion } from '@/platform/page'
import type { ApiResponse, PageRequest, PageResult, StatsList, StatsResponse } from '@contract/envelope'

interface Loaded<Item> {
  rows: Item[]
  total?: number
  pages?: number
  size?: number
}

type PagedAnswer<Item> = ApiResponse<PageResult<Item>> | ApiResponse<Item[]> | StatsResponse<StatsList<Item>>

/** The rows of an answer, whichever server it comes from. */
function rowsOf<Item>(answer: PagedAnswer<Item>): Loaded<Item> {
  const taken = 'status' in answer ? Number(answer.status) === 0 : answer.success
  if (!taken) throw new Error('The server has refused the page.')
  if ('status' in answer) return { rows: answer.data?.list ?? [], total: answer.data?.total }
  // Some lists come whole, as a bare list.
  if (Array.isArray(answer.result)) return { rows: answer.result, pages: 1 }
  const { records, ...counted } = answer.result ?? {}
  return { rows: records ?? [], ...counted }
}

export const ownId = (item: unknown) => (item as { id?: unknown }).id ?? item

/** No server gives more rows at once. */
const mostAtOnce = 100

/** The first pages of a list in few requests, all of one size, so that the next page follows on them. */
function inPieces(pages: number, pageSize: number): PageRequest[] {
  const pieces = Math.ceil(pages / Math.max(1, Math.floor(mostAtOnce / pageSize)))
  const size = Math.ceil(pages / pieces) * pageSize
  return Array.from({ length: pieces }, (_, at) => ({ pageNo: at + 1, pageSize: size }))
}

interface Options<Item> {
  pageSize?: number
  /** What tells two rows apart. */
  id?: (item: Item) => unknown
}

/**
 * A list that the server hands out page by page.
 *
 * `load` starts over for another query and forgets the rows; `refresh` asks for the same again and
 * keeps the rows until the answer is there; `renew` does so for all rows that are shown, so that whoever
 * comes back to a long list finds the place again; `more` appends the next page; `retry` repeats what has
 * failed. An answer that arrives after a newer question has been asked is dropped.
 */
export function usePagedList<Item>(
  fetchPage: (page: PageRequest) => Promise<PagedAnswer<Item>>,
  { pageSize = 10, id = ownId }: Options<Item> = {},
) {
  const items = shallowRef<Item[]>([])
  const total = ref(0)
  const status = ref<'idle' | 'loading' | 'failed'>('idle')
  const finished = ref(false)
  /** The first page has been answered. */
  const loaded = ref(false)
  let lastPage = 0
  /** Rows taken out since the last answer. */
  let removed = 0
  let question = 0
  let repeat = load

  async function ask(wishes: PageRequest[], anew = !lastPage): Promise<void> {
    const mine = ++question
    status.value = 'loading'
    const answers = await Promise.all(wishes.map(async (wish) => rowsOf(await fetchPage(wish)))).catch(() => undefined)
    if (mine !== question) return
    if (!answers) {
      status.value = 'failed'
      return
    }
    const known = anew ? [] : items.value
    const ids = new Set(known.map(id))
    const fresh = answers.flatMap(({ rows }) => rows).filter((item) => !ids.has(id(item)) && ids.add(id(item)))
    items.value = [...known, ...fresh]
    const end = answers.at(-1)!
    const { pageNo, pageSize: wished } = wishes.at(-1)!
    // A server may give fewer rows at once than it was asked for.
    const size = Math.min(wished, end.size || wished)
    lastPage = wished === pageSize ? pageNo : Math.floor((pageNo * size) / pageSize)
    removed = 0
    loaded.value = true
    total.value = end.total || items.value.length
    finished.value = isLast(end, pageNo, size, !fresh.length)
    status.value = 'idle'
    // Rows that moved up or down on the server can make a page bring nothing new.
    if (!fresh.length && !finished.value) return next()
  }

  /** Servers that don't count say 0, or nothing at all; then a short page ends the list, or one without news. */
  const isLast = ({ rows, total, pages }: Loaded<Item>, pageNo: number, size: number, nothingNew: boolean) =>
    !rows.length || (pages ? pageNo >= pages : total ? pageNo * size >= total : rows.length < size || nothingNew)

  function refresh(pages = 1) {
    repeat = () => refresh(pages)
    return ask(inPieces(pages, pageSize), true)
  }

  const announce = useQuestion()
  function load() {
    announce()
    items.value = []
    total.value = 0
    finished.value = false
    loaded.value = false
    lastPage = removed = 0
    return refresh()
  }

  function next() {
    repeat = next
    // Each removed row has pulled one of the next page into the pages already read.
    return ask([{ pageNo: Math.max(1, lastPage + 1 - Math.ceil(removed / pageSize)), pageSize }])
  }

  const more = () => (status.value === 'loading' || finished.value || !loaded.value ? Promise.resolve() : next())

  /** Takes a row out after the server has. */
  function remove(gone: Item) {
    const before = items.value.length
    items.value = items.value.filter((item) => id(item) !== id(gone))
    removed += before - items.value.length
    total.value = Math.max(0, total.value - (before - items.value.length))
    // The answer under way may still hold the row, or lack the one that has moved up.
    if (status.value === 'loading') void repeat()
  }

  /** Shows a row with other fields, without asking for the list again. */
  function change(item: Item, fields: Partial<Item>) {
    items.value = items.value.map((other) => (id(other) === id(item) ? { ...other, ...fields } : other))
  }

  const renew = () => refresh(Math.max(1, lastPage))
  onScopeDispose(() => question++)
  onLook(() => loaded.value && status.value !== 'loading' && renew())

  return {
    items,
    total,
    status,
    finished,
    loaded,
    empty: computed(() => finished.value && !items.value.length && status.value === 'idle'),
    id,
    load,
    refresh: () => refresh(),
    renew,
    more,
    retry: () => repeat(),
    remove,
    change,
  }
}

/**
 * For filters that change before the list starts over, such as those of a `FilterSheet`: the next page of another
 * question would leave rows out without a word. A `SearchRow` changes its words only with the search.
 *
 *     const question = sameQuestion(() => ({ search: text.value, ...filters.value }))
 *     const list = usePagedList((page) => $http.get('/rows', { ...page, ...question(page) }))
 */
export function sameQuestion<Question>(read: () => Question) {
  let asked: Question | undefined
  return ({ pageNo }: PageRequest) => (asked = pageNo === 1 || asked === undefined ? read() : asked)
}

export type PagedListState<Item> = ReturnType<typeof usePagedList<Item>>
