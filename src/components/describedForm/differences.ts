/** How the three sheets that draw a described form differ. */
export interface SheetDifferences {
  /** It stands in a page with a bar of its own: groups have titles, and short rows their label beside the value. */
  embedded?: boolean
  /** What a success is told as. */
  event: 'ok' | 'addOk'
  /** Rows of other tables that belong to the record are shown and edited. */
  childTables?: boolean
  /** The applicant can take an application back, and have a finished one voided. */
  withdraws?: boolean
  /** A draft for an approval may lack what is required; handing it in asks for the approval at once. */
  drafts?: boolean
  /** Field scripts run while a record is opened for reading. */
  readingScripts?: boolean
  /** Years and months are picked, and days within their limits. */
  monthPicker?: boolean
  dayLimits?: boolean
  monthDefault: 'YYYY-MM' | 'MM'
  savedDateTime: 'YYYY-MM-DD HH:mm:ss' | 'YYYY-MM-DD HH:mm'
  /** Scripts read numbers and dates as such, and not as the texts that the form holds. */
  typedValues?: boolean
  /** A save script that answers names of fields stops the save. */
  scriptRequires?: boolean
  /** The choices of linked fields are asked for anew when the field they hang on is emptied. */
  cascadesEmpty?: boolean
  flowTitle: string
  deleteQuestion: string
}

export const formComponent: SheetDifferences = {
  embedded: true,
  event: 'addOk',
  childTables: true,
  withdraws: true,
  drafts: true,
  readingScripts: true,
  monthPicker: true,
  dayLimits: true,
  monthDefault: 'YYYY-MM',
  savedDateTime: 'YYYY-MM-DD HH:mm:ss',
  typedValues: true,
  cascadesEmpty: true,
  flowTitle: '审批流程',
  deleteQuestion: '是否确定删除?',
}

export const childrenInputAdd: SheetDifferences = {
  event: 'ok',
  readingScripts: true,
  monthPicker: true,
  monthDefault: 'YYYY-MM',
  savedDateTime: 'YYYY-MM-DD HH:mm:ss',
  typedValues: true,
  flowTitle: '流程',
  deleteQuestion: '是否确认删除?',
}

export const feedback: SheetDifferences = {
  event: 'ok',
  monthDefault: 'MM',
  savedDateTime: 'YYYY-MM-DD HH:mm',
  scriptRequires: true,
  flowTitle: '流程',
  deleteQuestion: '是否确认删除?',
}
