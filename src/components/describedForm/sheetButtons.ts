import { moment } from '@/common/util/moment'
import {
  approvalEnds,
  type ButtonEvent,
  type FormElementConfig,
  type ListButton,
  type TableInfo,
} from '@contract/forms/descriptions'
import type { SheetDifferences } from './differences'
import type { Values } from './fieldValues'

export interface SheetButton extends Partial<ListButton> {
  buttonEvent: ButtonEvent
  text: string
  /** The one that the form wants pressed. */
  main?: boolean
}

interface Situation {
  view: 'edit' | 'detail'
  record: Values
  userId?: string
  /** False: the page that holds the form wants it read only. */
  isEdit?: unknown
}

const main: ButtonEvent[] = ['edit', 'agree', 'pass']

/** The buttons that an approval offers for its record. */
function workflowButtons(buttons: ListButton[], isNew: boolean, { withdraws }: SheetDifferences): SheetButton[] {
  const has = (event: ButtonEvent) => buttons.some(({ buttonEvent }) => buttonEvent === event)
  // What can be handed in can still be written, so there is nothing to switch to.
  const isWritten = has('pass') && has('delete')
  let left: ButtonEvent[] = ['save']
  if (isNew || (isWritten && !withdraws)) left = ['edit', 'delete']
  else if (isWritten) left = ['edit']
  return buttons
    .filter(({ buttonEvent }) => !left.includes(buttonEvent))
    .map((button) => ({ ...button, text: button.showName, main: main.includes(button.buttonEvent) }))
}

/** What the applicant can still do with a record that is out of their hands. */
function applicantButtons({ buActApply, tableInfo }: TableInfo, { record, userId }: Situation): SheetButton[] {
  if (!userId || buActApply?.applyUserId !== userId) return []
  const end = Number(record.is_end)
  const isUnderWay = end !== approvalEnds.passed && end !== approvalEnds.voided
  if (isUnderWay) return buActApply.lastOperationUserId === userId ? [{ buttonEvent: 'revoke', text: '撤回' }] : []
  const isOfThisMonth = moment(`${record.create_time as string}`).format('YYYY-MM') === moment().format('YYYY-MM')
  return tableInfo.isAllowVoiding && end === approvalEnds.passed && isOfThisMonth
    ? [{ buttonEvent: 'void', text: '申请作废' }]
    : []
}

/** The bar at the foot of a sheet. */
export function sheetButtons(info: TableInfo, situation: Situation, differences: SheetDifferences): SheetButton[] {
  const { listButtons, elements = [], elementsConfig = [], tableInfo } = info
  const { view, record, isEdit } = situation
  const textOf = (id: FormElementConfig['elementId'], otherwise: string) =>
    elementsConfig.find(({ elementId }) => elementId === id)?.elementName || otherwise
  const remove: SheetButton = { buttonEvent: 'delete', text: textOf('btn-delete', '删除') }

  if (listButtons?.length) return workflowButtons(listButtons, !record.id, differences)
  if (!record.id || view === 'edit') {
    const save: SheetButton = { buttonEvent: 'save', text: textOf('btn-save', '保存'), main: true }
    return differences.embedded && record.id && elements.includes('btn-delete') ? [remove, save] : [save]
  }
  if (tableInfo.fkSpActivitiModelId) return differences.withdraws ? applicantButtons(info, situation) : []
  const edit: SheetButton = { buttonEvent: 'edit', text: textOf('btn-edit', '编辑'), main: true }
  const mayEdit = elements.includes('btn-edit') && !(differences.embedded && `${isEdit as string}` === 'false')
  return [...(elements.includes('btn-delete') ? [remove] : []), ...(mayEdit ? [edit] : [])]
}
