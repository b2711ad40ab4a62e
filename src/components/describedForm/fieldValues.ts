import { isEmpty } from '@/common/util/empty'
import { moment } from '@/common/util/moment'
import type { FormField } from '@contract/forms/descriptions'
import type { SheetDifferences } from './differences'

/** What a form holds, under the record's field names. */
export type Values = Record<string, unknown>

export const kindOf = (field: FormField) => field.dictObjectControlTypeName
export const isKind = (field: FormField, ...kinds: FormField['dictObjectControlTypeName'][]) =>
  kinds.includes(kindOf(field))
export const isChoice = (field: FormField) => isKind(field, 'select', 'treeSelect', 'radio', 'checkbox')
export const isUpload = (field: FormField) => isKind(field, 'photo', 'file')

/** Whether it has a control, if only a locked one. Others show what they hold as a text. */
export const hasControl = ({ inputIsEdit, dictObjectElementValueTypeId, inputValueRange }: FormField) =>
  inputIsEdit === 1 || inputIsEdit === 2 || (dictObjectElementValueTypeId === 'interface' && inputValueRange !== 'name')

/** Held and sent, but never on the screen. */
export const isHidden = (field: FormField, { embedded }: SheetDifferences) =>
  isKind(field, 'hidden') ||
  field.inputWidth === 0 ||
  (!!embedded && (field.inputIsEdit === 3 || (isKind(field, 'urlImg') && field.inputIsEdit === 0)))

/** What the form calls a field that has nothing in the record, such as its pictures. */
export const nameOf = ({ attributeCode, id }: FormField) => attributeCode || id

/** The form holds texts, as records do. */
export const asText = (value: unknown) => (isEmpty(value) ? '' : `${value as string}`)

/** "1" is the same as 1, and nothing the same as an empty text. */
export const isSame = (one: unknown, other: unknown) =>
  asText(one) === asText(other) || (typeof other === 'number' && !isEmpty(one) && Number(one) === other)

const dateForms: Partial<Record<FormField['dictObjectControlTypeName'], string>> = {
  year: 'YYYY',
  month: 'YYYY-MM',
  day: 'DD',
  date: 'YYYY-MM-DD',
  datetime: 'YYYY-MM-DD HH:mm:ss',
  time: 'HH:mm:ss',
}

/** A day of the month or a time of day alone is no date that could be read: it stays as it was typed. */
function dateText(field: FormField, value: unknown, form = dateForms[kindOf(field)]) {
  const text = asText(value)
  return (form && /^\d{4}/.test(text) && moment(text).format(form)) || text
}

/** As the record is sent. */
export const savedValue = (field: FormField, value: unknown, { savedDateTime }: SheetDifferences) =>
  dateText(field, value, isKind(field, 'datetime') ? savedDateTime : undefined)

/** As scripts read it. */
export function readValue(field: FormField | undefined, value: unknown, { typedValues }: SheetDifferences) {
  if (!field || !typedValues) return asText(value)
  if (isKind(field, 'int')) return parseInt(asText(value)) || 0
  if (isKind(field, 'double')) return parseFloat(asText(value)) || 0
  return isEmpty(value) ? '' : dateText(field, value)
}

/** What a new record begins with. For dates the description names a distance from now. */
export function defaultOf(field: FormField, { monthDefault }: SheetDifferences) {
  const given = field.inputDefaultValue
  if (isEmpty(given) || isUpload(field)) return ''
  const count = parseInt(`${given}`) || 0
  const now = moment()
  switch (kindOf(field)) {
    case 'year':
      return now.add(count, 'years').format('YYYY')
    case 'month':
      return now.add(count, 'months').format(monthDefault)
    case 'day':
      return now.add(count).format('DD')
    case 'date':
    case 'datehalf':
      return now.add(count).format('YYYY-MM-DD')
    case 'datetime':
      return now.add(count, 'minutes').format('YYYY-MM-DD HH:mm:ss')
    case 'time':
      return now.add(count, 'minutes').format('HH:mm:ss')
    default:
      return `${given}`
  }
}

const operators = { start: ['>=', '==', '>'], end: ['<=', '==', '<'] }

/**
 * The earliest or the latest day that a picker offers: ">=0&<=30" is today and the next 30 days, ">=(1月1日)" the first
 * of the next month.
 */
export function disabledDate({ inputValueParam }: FormField, which: 'start' | 'end') {
  let limit = ''
  for (const part of asText(inputValueParam).split('&')) {
    const operator = operators[which].find((one) => part.includes(one))
    if (!operator) continue
    const given = part.replace(operator, '').replace(/\s/g, '')
    const [, months, day] = /^\((-?\d+)月(\d+)日\)$/.exec(given) ?? []
    const date = day
      ? moment(moment().startOf().add(months!, 'months')).add(Number(day) - 1)
      : moment().add(parseInt(given) || 0)
    limit = date.format('YYYY-MM-DD')
  }
  return limit
}

/** What stands in a row that is only read. */
export function shownValue(field: FormField, record: Values) {
  const { attributeCode, dictObjectElementValueTypeId: source = '', inputValueRange } = field
  if (attributeCode === 'office_id') return asText(record.officeName)
  const named = record[`${attributeCode}_name`]
  if (['dict', 'interface'].includes(source) && inputValueRange !== 'name' && !isEmpty(named)) return asText(named)
  const value = record[attributeCode]
  return isKind(field, 'datetime') && !isEmpty(value) ? moment(asText(value)).format('YYYY-MM-DD HH:mm') : asText(value)
}

/** "2345.5" reads 2,345.5; without a point the digits stay together. */
export function transformMoney(value: unknown) {
  if (isEmpty(value)) return '0'
  const [yuan = '', cents] = `${value as string}`.split('.')
  return cents === undefined ? yuan : `${yuan.replace(/\B(?=(\d{3})+$)/g, ',')}.${cents}`
}
