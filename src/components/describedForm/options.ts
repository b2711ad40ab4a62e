import { $http } from '@/services'
import type { FormField } from '@contract/forms/descriptions'
import type { Branch } from '../picker/wheels'
import { asText, isKind, isSame, type Values } from './fieldValues'

/** One choice of a field: the entry as its source sends it, with what is stored and what is shown. */
export interface FieldOption extends Branch {
  value: string
  text: string
  id?: unknown
  key?: unknown
  children?: FieldOption[]
}

type Entry = Values & { children?: Entry[] | null }

/** Turns what a dictionary or an interface lists into choices. */
export const changeTreeValue = (entries: Entry[], field: Pick<FormField, 'inputValueRange'>): FieldOption[] =>
  entries.map(({ children, ...entry }) => ({
    ...entry,
    value: asText(entry[field.inputValueRange || 'value']),
    text: asText(entry.name ?? entry.text ?? entry.title),
    ...(children?.length && { children: changeTreeValue(children, field) }),
  }))

/** The choice that holds a value, the deepest first. */
export function getSelectTreeData(options: readonly FieldOption[], value: unknown): FieldOption | undefined {
  for (const option of options) {
    const found = getSelectTreeData(option.children ?? [], value) ?? (isSame(option.value, value) ? option : undefined)
    if (found) return found
  }
}

/** A stored value that its list no longer offers, such as a person who has left the office. */
export const storedOption = (field: FormField, record: Values): FieldOption => {
  const value = asText(record[field.attributeCode])
  return { id: value, key: value, value, text: asText(record[`${field.attributeCode}_name`]) || value }
}

const queryOf = (text: string) => Object.fromEntries(new URLSearchParams(text.replace(/^[?&]/, '')))

const fromDictionary = (field: FormField, parentId: string) => {
  const query = {
    tableName: asText(field.inputValueAddress),
    ...(parentId && { parentId }),
    ...queryOf(asText(field.inputValueParam)),
  }
  return isKind(field, 'treeSelect')
    ? $http.get('/dict/dictDictionary/findTreeDict', query)
    : $http.get('/dict/dictDictionary/findDict', query)
}

export const asksFor = (
  field: FormField,
  what: 'findOfficeTreeForSelect' | 'findStaffByOfficeForSelect' | 'differentiate',
) => !!field.interfaceUrl?.includes(what)

/** The address of an interface, with the form's values in the places named by "{field}". */
function addressOf(field: FormField, values: Values, dataPower?: string) {
  const address = asText(field.interfaceUrl).replace(/\{(\w+)\}/g, (_, code: string) =>
    encodeURIComponent(asText(values[code])),
  )
  if (!dataPower || !asksFor(field, 'findOfficeTreeForSelect') || address.includes('type=')) return address
  return `${address}${address.includes('?') ? '&' : '?'}type=${encodeURIComponent(dataPower)}`
}

/** What a field can be chosen from now; nothing when the server didn't say. */
export async function readOptions(field: FormField, parentId: string, values: Values, dataPower?: string) {
  const source = field.dictObjectElementValueTypeId
  const asked =
    source === 'dict'
      ? fromDictionary(field, parentId)
      : $http.request({ url: addressOf(field, values, dataPower), method: 'GET', params: parentId ? { parentId } : {} })
  const answer = (await (asked as Promise<unknown>).catch(() => undefined)) as
    { success?: boolean; result?: Entry[] } | Entry[] | undefined
  // Some interfaces answer with the bare list.
  const entries = Array.isArray(answer) ? answer : answer?.success ? answer.result : undefined
  return entries && changeTreeValue(entries, field)
}

export const hasOptions = ({ dictObjectElementValueTypeId: source }: FormField) =>
  source === 'dict' || source === 'interface'
