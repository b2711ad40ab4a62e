import type { Endpoint } from '../envelope'
import type { ApplicationRecord } from './tables'

/** What a field's control is. Kinds that the app doesn't know get a line of text. */
export type ControlKind =
  | 'input'
  | 'textarea'
  | 'int'
  | 'double'
  | 'select'
  | 'treeSelect'
  | 'radio'
  | 'checkbox'
  | 'date'
  | 'datetime'
  | 'datehalf'
  | 'year'
  | 'month'
  | 'day'
  | 'time'
  | 'photo'
  | 'file'
  | 'urlImg'
  | 'richText'
  | 'hyperlink'
  | 'hidden'
  | 'children'

/** One field of a form, as the server describes it. */
export interface FormField {
  id: string
  /** The record's field; empty for what only shows something. */
  attributeCode: string
  showName: string
  showTip?: string
  attributeLength?: number
  dictObjectControlTypeName: ControlKind
  /** The same again. A script that changes the kind sets both. */
  dictObjectControlTypeId: ControlKind
  /** Where the choices come from; empty when the user types the value. */
  dictObjectElementValueTypeId?: '' | 'dict' | 'interface' | 'pop_interface' | 'children'
  dictEntityAttributeTypeId?: string
  /** A dictionary's name, the code of a child table, or the file table of uploads. */
  inputValueAddress?: string
  /** Which property of a choice is stored; of a child table the field with the parent's id; of uploads their folder. */
  inputValueRange?: string
  /** More of a dictionary's query, or the limits of a date: ">=0&<=30". */
  inputValueParam?: string
  /** The field whose value filters the choices of this one. */
  inputLinkCode?: string
  interfaceUrl?: string
  /** Of dates the distance from today, of uploads the most files. */
  inputDefaultValue?: string | number
  inputIsRequired?: number | string
  /** 0 is read only, 1 editable, 2 editable and left out of the read-only view, 3 hidden. */
  inputIsEdit?: number
  /** 1: no two records of the table have the same value. */
  isOnly?: number
  isQuery?: number
  /** In which view the script may run: "form", "detail" or both. */
  inputEventCondition?: string
  inputEventScript?: string
  /** Of 24 columns; the whole width puts the label of long texts above them. */
  inputWidth?: number
}

export interface FormFieldGroup {
  type: string
  children: FormField[]
}

export interface ListColumn {
  dataIndex: string
  title: string
  scopedSlots?: { customRender?: string }
}

export type ButtonEvent = 'save' | 'edit' | 'delete' | 'pass' | 'agree' | 'back' | 'revoke' | 'void' | 'circulation'

/** A button of a record that goes through an approval. */
export interface ListButton {
  id: string
  buttonEvent: ButtonEvent
  showName: string
  backScript?: string
}

export interface FormElementConfig {
  elementId: 'btn-save' | 'btn-edit' | 'btn-delete'
  elementName: string
  frontScript?: string
}

export interface TableMeta {
  code: string
  name: string
  /** The approval that the table's records go through, if any. */
  fkSpActivitiModelId?: string
  fontScript?: string
  /** Asked before a new record is saved, and before a change is. */
  beforeUrl?: string
  updBeforeUrl?: string
  isAllowVoiding?: boolean
  dataPower?: string
  comment?: string
}

/** Who has asked for the approval of a record, and who has to decide now. */
export interface ApprovalApplication {
  applyUserId: string
  lastOperationUserId: string
  currNodeUserIds: string
  currNodeUserName: string
  currNodeUserPhoto: string
  nodeName: string
}

/** Everything that a form, or a list, of a table is drawn from. */
export interface TableInfo {
  tableInfo: TableMeta
  formFields: FormFieldGroup[]
  listFields: ListColumn[]
  listButtons?: ListButton[]
  elements?: string[]
  elementsConfig?: FormElementConfig[]
  buActApply?: ApprovalApplication
}

/** What an approval is told: pass, return, withdraw, void. */
export const applyStatus = { pass: 1, back: 2, revoke: 4, void: 99 } as const
export type ApplyStatus = (typeof applyStatus)[keyof typeof applyStatus]
/** Whether a record's approval has ended. */
export const approvalEnds = { underWay: 0, passed: 1, voided: 99 } as const
export type ApprovalEnd = (typeof approvalEnds)[keyof typeof approvalEnds]
/** What has happened, in the log of an approval. */
export const auditTypes = { submitted: 0, returned: -1, passed: 1, ended: 2, underWay: 3, revoked: 4 } as const
export type AuditType = (typeof auditTypes)[keyof typeof auditTypes]

/** Names of steps that say more than their `auditType`: one was withdrawn, with the other an approval begins. */
export const auditNodes = { withdrawn: '已撤消', begins: '提交' } as const

export interface ApprovalLogEntry {
  id: string
  nodeName: string
  userName: string
  avatar: string
  auditType: AuditType
  auditTypeStr: string
  content: string
  createTime: string
}

/** How long an approver may write why. */
export const longestOpinion = 500

export interface DescriptionsApi {
  'GET /application/getTableInfo': Endpoint<{ code: string; id?: string; [filter: string]: unknown }, TableInfo>
  'GET /application/audit': Endpoint<
    {
      id: string
      code: string
      dictApplyStatusId: ApplyStatus
      auditOpinion?: string
      spObjectNodeButtonConfigId?: string
    },
    null
  >
  'GET /application/buActApplyAuditLog/findListByDataId': Endpoint<{ dataId: string }, ApprovalLogEntry[]>
  /** Passes a record on to the outside address that its table's description names. */
  'POST /application/externalApi': Endpoint<{ apiUrl: string; code: string; [field: string]: unknown }, null>
}

declare module '../envelope' {
  interface Api extends DescriptionsApi {}
}

/** The staff form, and the people to call in an emergency that belong to it. */
export interface StaffRecord extends ApplicationRecord {
  interview_phone: string
  is_end: number
}

declare module './tables' {
  interface TableRecords {
    YGXX: StaffRecord
  }
}
