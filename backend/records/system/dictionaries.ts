import { useCascaderAreaData } from '@vant/area-data'
import type { DictItem } from '../../../contract/system'
import { endpoint } from '../../core/endpoint'
import { text } from '../../core/read'

/** An entry as it is written down: a text alone has its place in the list, counted from 1, as its value. */
type Entry =
  string | (Pick<DictItem, 'value' | 'state' | 'key' | 'code' | 'sign'> & { text: string; children?: Entry[] })

const dictionaries = new Map<string, DictItem[]>()

const itemOf = (entry: Entry, at: number): DictItem => {
  const { children, ...item } = typeof entry === 'string' ? { value: at + 1, text: entry } : entry
  return { id: `${item.value}`, state: 1, ...item, ...(children && { children: children.map(itemOf) }) }
}

/**
 * The choices of one field, offered under the dictionary's name. They are part of the program, like
 * the rules that go by them, so each record's module holds its own.
 */
export function dictionary(name: string, entries: Entry[]) {
  if (dictionaries.has(name)) throw new Error(`Two records hold the dictionary "${name}".`)
  dictionaries.set(name, entries.map(itemOf))
}

function search(items: DictItem[], fits: (item: DictItem) => boolean): DictItem | undefined {
  for (const item of items) {
    const found = fits(item) ? item : search(item.children ?? [], fits)
    if (found) return found
  }
}

/** The entries at the top. */
export const entriesOf = (name: string) => dictionaries.get(name) ?? []

export const hasEntry = (name: string, value: unknown) =>
  !!search(dictionaries.get(name) ?? [], (item) => text(item.value) === text(value))

/** The text a stored value stands for; a value that the dictionary lacks stands for itself. */
export const dictText = (name: string, value: unknown) =>
  search(dictionaries.get(name) ?? [], (item) => text(item.value) === text(value))?.text ?? text(value)

/** The entries under a parent; without one, or under "0", those at the top. */
function under(name: string, parentId: unknown) {
  const items = dictionaries.get(name) ?? []
  const parent = text(parentId)
  return parent && parent !== '0' ? (search(items, ({ id }) => id === parent)?.children ?? []) : items
}

endpoint('GET /dict/dictDictionary/findTreeDict', { for: 'everybody' }, (_caller, sent) =>
  under(text(sent.tableName), sent.parentId),
)
const flat = (name: string, parentId?: unknown) =>
  under(name, parentId).map(({ children: _, ...item }) => ({ ...item, name: item.text }))
endpoint('GET /dict/dictDictionary/findDict', { for: 'everybody' }, (_caller, sent) =>
  flat(text(sent.tableName), sent.parentId),
)
endpoint('GET /dict/dictDictionary/list', { for: 'everybody' }, (_caller, sent) => flat(text(sent.tableName)))

/** Provinces, their cities, their districts. */
const regions = useCascaderAreaData()
dictionary('dict_sqcc_departure_city', regions)
dictionary('fa_erp_area', regions)
