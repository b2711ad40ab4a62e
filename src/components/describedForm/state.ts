import { computed, reactive, ref, shallowReactive, shallowRef } from 'vue'
import { useForm, type Problems } from '@/common/use/useForm'
import { isEmpty } from '@/common/util/empty'
import { usePage } from '@/platform/page'
import { $http, $cache, getStoredUserInfo } from '@/services'
import type { FormField, TableInfo } from '@contract/forms/descriptions'
import type { ApplicationRecord } from '@contract/forms/tables'
import type { RecordUploads } from '../uploader'
import type { SheetDifferences } from './differences'
import { asText, isKind, isUpload, nameOf, type Values } from './fieldValues'

declare module '@/common/util/MinCache' {
  interface CachedValues {
    /** The id under which a record that isn't saved yet keeps its pictures and its rows. */
    [form: `reserved ${string}`]: string
  }
}

/** One opening of a described form. */
export interface Opening {
  info: TableInfo
  /** Without an id it is a new record, and these are the values it begins with. */
  record: Values
  view: 'edit' | 'detail'
}

const copyOf = <Value>(value: Value): Value => JSON.parse(JSON.stringify(value))
/** As long as what was typed. */
const longestReserved = 7 * 86_400

/**
 * What a described form holds from its opening to its end. Each opening has a state of its own, so nothing of one
 * record or table is left for the next.
 */
export function useSheetState({ info, record, view }: Opening, differences: SheetDifferences) {
  const { tableInfo } = info
  const about = `${tableInfo.code} ${asText(record.id)}`
  const reserved = `reserved ${usePage().record.path} ${about}` as const

  /** Scripts change the fields of this form only, never the description itself. */
  const groups = reactive(copyOf(info.formFields))
  const fields = computed(() => groups.flatMap(({ children }) => children))
  const fieldOf = (code?: string) =>
    code ? fields.value.find(({ attributeCode }) => attributeCode === code) : undefined

  const uploaders = shallowReactive(new Map<string, RecordUploads>())
  const childrenData = reactive<Record<string, ApplicationRecord[]>>({})

  /** A draft may be saved with gaps. */
  const complete = ref(true)
  function isMissing(field: FormField) {
    if (Number(field.inputIsRequired) !== 1 || isKind(field, 'hidden')) return false
    if (isUpload(field)) return !uploaders.get(field.id)?.fileList.length
    if (isKind(field, 'children')) return !!differences.childTables && !childrenData[field.id]?.length
    return (
      !!field.attributeCode && field.attributeCode !== 'id' && isEmpty(asText(form.values[field.attributeCode]).trim())
    )
  }
  const problemOf = (field: FormField) =>
    differences.embedded || isUpload(field) ? `【${field.showName}】为必填项！` : `${field.showName}为必填项！`
  const checks = (): Problems =>
    complete.value
      ? Object.fromEntries(fields.value.map((field) => [nameOf(field), isMissing(field) && problemOf(field)]))
      : {}

  const form = useForm<Values>(copyOf(record), {
    checks,
    about: view === 'edit' ? about : `${about} read`,
    // What slides in over a page asks by itself, and then closes alone.
    question: differences.embedded && view === 'edit' ? undefined : false,
  })

  const applicant = info.buActApply?.applyUserId
  const queryData = shallowRef(record)
  const isStored = ref(!!record.id)
  const addId = ref(asText(record.id) || $cache.get(reserved) || '')
  /** An earlier visit has made the id, and may have sent the record without hearing that it had arrived. */
  let isDoubtful = !isStored.value && !!addId.value

  /** Whether the server has a record under the id; nothing when it didn't say. */
  async function isThere() {
    const answer = await $http
      .get('/application/queryById', { code: tableInfo.code, id: addId.value })
      .catch(() => undefined)
    return answer?.success ? !!answer.result : undefined
  }

  /** What is written now is another record than the one that has arrived. */
  async function hasArrived() {
    const found = isDoubtful ? await isThere() : false
    if (found !== undefined) isDoubtful = false
    if (found) {
      addId.value = ''
      $cache.delete(reserved)
    }
    return found
  }

  /** The next record begins with nothing of this one. */
  function forget() {
    form.saved()
    $cache.delete(reserved)
  }

  return {
    info,
    tableInfo,
    view,
    differences,
    groups,
    fields,
    fieldOf,
    form,
    values: form.values,
    complete,
    /** The record as the server has it. */
    queryData,
    isStored,
    addId,
    uploaders,
    childrenData,
    /** Pictures and rows belong to whoever has added them, so an approver only reads the applicant's. */
    ownsParts: !applicant || applicant === getStoredUserInfo().id,

    isThere,
    hasArrived,

    /** Pictures and rows belong to a record before it is saved. Asked again until there is an answer. */
    async reserveId() {
      if ((await hasArrived()) === undefined) return false
      if (addId.value) return true
      const answer = await $http.get('/sys/common/getUUID').catch(() => undefined)
      if (!answer?.success) return false
      addId.value ||= answer.result
      $cache.set(reserved, addId.value, longestReserved)
      return true
    },

    /** What the user has typed meanwhile stays. */
    async getQueryById() {
      const answer = await $http
        .get('/application/queryById', { code: tableInfo.code, id: addId.value })
        .catch(() => undefined)
      if (!answer?.success || !answer.result) return undefined
      queryData.value = answer.result
      isStored.value = true
      form.fill(answer.result)
      return answer.result
    },

    /** The server has all of it. */
    saved() {
      isStored.value = true
      forget()
    },
    forget,
  }
}

export type SheetState = ReturnType<typeof useSheetState>
