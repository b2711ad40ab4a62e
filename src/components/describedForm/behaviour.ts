import { reactive } from 'vue'
import { showToast } from '@/platform/overlay'
import { useTimers } from '@/platform/page'
import { isEmpty } from '@/common/util/empty'
import { $http, $Route, getStoredUserInfo } from '@/services'
import type { FormField } from '@contract/forms/descriptions'
import { asText, defaultOf, isChoice, isKind, isSame, type Values } from './fieldValues'
import { asksFor, getSelectTreeData, hasOptions, readOptions, storedOption, type FieldOption } from './options'
import type { SheetState } from './state'

/** Whether it may begin with what its page was opened with. Dates and what nobody sees begin as the description says. */
const takesFromPage = (field: FormField) =>
  !isKind(field, 'hidden', 'year', 'month', 'day', 'time', 'date', 'datetime', 'datehalf')

/** What has led to a change: how many scripts, and whether the user has done anything for it. */
export interface Cause {
  depth: number
  opening?: boolean
}
const byUser: Cause = { depth: 0 }
export const byOpening: Cause = { depth: 0, opening: true }

/** How long a field waits for the next letter, and for the choices that hang on it. */
const pause = { typing: 100, choice: 300 }

/** What fields do to each other: choices that hang on other choices, defaults, and values that must be the only ones. */
export function useBehaviour(state: SheetState, runScript: (field: FormField, cause: Cause) => void = () => {}) {
  const { form, values, fields, fieldOf, queryData, isStored, addId, tableInfo, differences } = state
  const dictData = reactive<Record<string, FieldOption[]>>({})
  const { after } = useTimers()
  const queryParam: Values = $Route().query
  const user = getStoredUserInfo()

  /** Until the user has changed something, what the form fills in by itself is nothing that could be lost. */
  function write(code: string, text: string) {
    if (form.changed.value) values[code] = text
    else form.propose({ [code]: text })
  }

  const waiting = new Map<string, () => void>()
  /** Only the last of several runs that wait for the same field takes place. */
  function runLater(field: FormField, ms: number, cause: Cause) {
    waiting.get(field.id)?.()
    waiting.set(
      field.id,
      after(ms, () => runScript(field, cause)),
    )
  }

  /** Whoever opens a form changes nothing by it: neither what is stored, nor what was typed on an earlier visit. */
  const isKept = (code: string) => !isEmpty(values[code]) || (isStored.value && code in queryData.value)

  /** Writes a value as if it had been chosen. */
  async function setValue(code: string, value: unknown, cause = byUser) {
    const text = asText(Array.isArray(value) ? value.join(',') : value)
    if (isSame(values[code], text) || (cause.opening && isKept(code))) return
    write(code, text)
    const field = fieldOf(code)
    if (!field) return
    if (isChoice(field)) await changeDict(field, cause)
    else runLater(field, pause.typing, cause)
  }

  /** The value the record was stored with, as long as the field it hangs on has its stored value too. */
  function keepsStored({ attributeCode, inputLinkCode: link }: FormField) {
    const stored = queryData.value
    return isStored.value && !isEmpty(stored[attributeCode]) && (!link || isSame(values[link], stored[link]))
  }

  function ownDefault(field: FormField) {
    if (asksFor(field, 'findOfficeTreeForSelect')) {
      return asksFor(field, 'differentiate') ? user.companyOfficeId : user.officeId
    }
    if (asksFor(field, 'findStaffByOfficeForSelect') && user.staffId) {
      return field.inputValueRange === 'name' ? user.realname : user.staffId
    }
    return defaultOf(field, differences)
  }

  /** What a field stands at once its choices are there. */
  function settled(field: FormField, options: FieldOption[]) {
    const current = values[field.attributeCode]
    if (getSelectTreeData(options, current)) return current
    if (isKind(field, 'checkbox')) return current || defaultOf(field, differences)
    if (keepsStored(field)) return queryData.value[field.attributeCode]
    if (options.length === 1 && !options[0]!.children) return options[0]!.value
    const begin = isStored.value ? '' : ownDefault(field)
    return getSelectTreeData(options, begin) ? begin : ''
  }

  const questions = new Map<string, number>()
  /** Fields whose choices didn't arrive, with what asks for them again. */
  const missingChoices = reactive(new Map<string, () => void>())

  async function loadControlData(field: FormField, parentId = '', cause = byUser): Promise<void> {
    const { attributeCode: code } = field
    const question = (questions.get(code) ?? 0) + 1
    questions.set(code, question)
    missingChoices.delete(code)
    const options = await readOptions(field, parentId, values, tableInfo.dataPower)
    if (questions.get(code) !== question) return
    if (!options) return void missingChoices.set(code, () => void loadControlData(field, parentId, cause))
    const isFirst = !dictData[code]?.length
    const isLost =
      keepsStored(field) && !isKind(field, 'checkbox') && !getSelectTreeData(options, queryData.value[code])
    dictData[code] = isLost ? [...options, storedOption(field, queryData.value)] : options
    const value = asText(settled(field, dictData[code]))
    const isChanged = !isSame(values[code], value)
    if (isChanged) write(code, value)
    // Otherwise what hangs on it has been asked for already.
    if (isFirst || isChanged) await changeDict(field, cause)
  }

  const linkedTo = ({ attributeCode }: FormField) =>
    fields.value.filter(
      (field) => field !== fieldOf(attributeCode) && field.inputLinkCode === attributeCode && hasOptions(field),
    )

  /** Nothing is chosen above it, so there is nothing to choose. */
  function emptyChoices(field: FormField, cause: Cause) {
    dictData[field.attributeCode] = []
    if (!keepsStored(field)) void setValue(field.attributeCode, '', cause)
  }

  /** A choice has changed: what hangs on it is asked for anew. */
  async function changeDict(field: FormField, cause = byUser) {
    const value = values[field.attributeCode]
    const chosen = getSelectTreeData(dictData[field.attributeCode] ?? [], value)
    const parentId = asText(chosen?.id ?? (isChoice(field) ? '' : value))
    if (parentId) await Promise.all(linkedTo(field).map((linked) => loadControlData(linked, parentId, cause)))
    else if (isEmpty(value) && differences.cascadesEmpty)
      linkedTo(field).forEach((linked) => emptyChoices(linked, cause))
    runLater(field, pause.choice, cause)
  }

  const checking = new Set<string>()
  /** Says who has the value already, and takes it out again. */
  async function checkOnly({ attributeCode: fieldName, showName }: FormField) {
    const value = asText(values[fieldName])
    if (!value || checking.has(fieldName)) return
    checking.add(fieldName)
    const searchFields = [{ fieldName, compareSymbols: '=' as const, value }]
    const answer = await $http
      .post('/application/isOnly', { code: tableInfo.code, searchFields })
      .catch(() => undefined)
    checking.delete(fieldName)
    // More may have been typed meanwhile.
    if (!isSame(values[fieldName], value)) return checkOnly(fieldOf(fieldName)!)
    const [found] = answer?.success ? answer.result : []
    if (!found || found.id === addId.value) return
    await setValue(fieldName, '')
    const known = fields.value.filter(({ attributeCode }) => !isEmpty(found[attributeCode]))
    const told = known.map((field) => `${field.showName}：${asText(found[field.attributeCode])}；`).join('')
    // It takes a while to read, and the form can be filled in meanwhile.
    showToast({ title: `系统中已存在【${value}】${showName}${told && `；具体信息为：${told}`}`, duration: 10_000 })
  }

  return {
    dictData,
    missingChoices,
    setValue,

    /** The user has typed or chosen something. */
    typed(field: FormField, value: unknown) {
      const { attributeCode: code } = field
      values[code] = Array.isArray(value) ? value.join(',') : value
      if (isKind(field, 'checkbox', 'textarea', 'richText', 'urlImg')) return
      if (isChoice(field)) return void changeDict(field)
      const isText = !isKind(field, 'int', 'double', 'date', 'datetime', 'datehalf', 'year', 'month')
      runLater(field, isText ? pause.typing : pause.choice, byUser)
    },
    /** The user has left a line of text. Before that it may only begin like another one. */
    left: (field: FormField) => void (field.isOnly === 1 && checkOnly(field)),

    /** A link was tapped, or the rows of a child table have been read. */
    changeInput: (field: FormField, cause = byUser) => runLater(field, pause.choice, cause),
    /** The user has added or removed a file. */
    changeFile: (field: FormField) => runScript(field, byUser),

    /** Fills in what a form begins with, in the order in which fields hang on each other. */
    async begin() {
      for (const field of fields.value.filter(({ attributeCode }) => attributeCode).filter((one) => !isChoice(one))) {
        const { attributeCode: code } = field
        const isFilled = !isEmpty(values[code])
        const handedOver = takesFromPage(field) ? asText(queryParam[code] || '') : ''
        if (!isFilled) write(code, handedOver || (isStored.value ? '' : defaultOf(field, differences)))
        if (!isEmpty(values[code]) && (!isFilled || differences.embedded)) runLater(field, pause.typing, byOpening)
      }
      const roots = fields.value.filter((field) => hasOptions(field) && !fieldOf(field.inputLinkCode))
      const linked = fields.value.filter((field) => !isChoice(field) && !isEmpty(values[field.attributeCode]))
      await Promise.all([
        ...roots.map((field) => loadControlData(field, '', byOpening)),
        ...linked.map((field) => changeDict(field, byOpening)),
      ])
    },
  }
}
