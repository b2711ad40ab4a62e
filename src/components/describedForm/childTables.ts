import { reactive } from 'vue'
import { $http } from '@/services'
import type { FormField, ListColumn, TableInfo } from '@contract/forms/descriptions'
import { byOpening, type Cause } from './behaviour'
import { isKind } from './fieldValues'
import type { SheetState } from './state'

/** What the rows of a child table show. One that can be searched is only shown where rows are edited. */
export interface ChildColumn extends ListColumn {
  field?: FormField
}

export function convertChildrenColumn(
  columns: ListColumn[],
  { formFields }: Pick<TableInfo, 'formFields'>,
): ChildColumn[] {
  const fields = formFields.flatMap(({ children }) => children)
  return columns.map((column) => ({
    ...column,
    field: fields.find(({ attributeCode }) => attributeCode === column.dataIndex),
  }))
}

const mostRows = 9999

/** The rows of other tables that belong to the record. `read` is told of each field whose rows have arrived. */
export function useChildTables(
  { fields, addId, childrenData, differences }: SheetState,
  read: (field: FormField, cause?: Cause) => void,
) {
  const childInfos = reactive<Record<string, TableInfo>>({})
  /** Tables whose description didn't arrive. */
  const missingTables = reactive(new Set<string>())
  const tables = () => (differences.childTables ? fields.value.filter((field) => isKind(field, 'children')) : [])

  async function loadRows(field: FormField, cause?: Cause) {
    const [fieldName, code] = [field.inputValueRange ?? '', field.inputValueAddress ?? '']
    if (!addId.value) return
    const searchFields = [{ fieldName, compareSymbols: '=' as const, value: addId.value }]
    const answer = await $http
      .post('/application/pageList', { code, searchFields, pageNo: 1, pageSize: mostRows })
      .catch(() => undefined)
    if (!answer?.success) return
    childrenData[field.id] = answer.result.records
    read(field, cause)
  }

  async function loadTable(field: FormField) {
    const answer = await $http
      .get('/application/getTableInfo', { code: field.inputValueAddress ?? '' })
      .catch(() => undefined)
    if (!answer?.success) return void missingTables.add(field.id)
    missingTables.delete(field.id)
    childInfos[field.id] = answer.result
    await loadRows(field, byOpening)
  }

  return {
    childInfos,
    missingTables,
    loadTable,
    loadChildTables: () => Promise.all(tables().map(loadTable)),
    loadChildrenData: () => Promise.all(tables().map((field) => loadRows(field))),
  }
}
