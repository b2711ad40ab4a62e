/** The ids of the roles that open parts of the app to their holders. */
export const roles = {
  merchant: '1676832137420365825',
  operations: '1699349631372517378',
  entryAudit: '1691697347243204610',
  taskAudit: '1691697476746534914',
  complaints: '1691698928701333506',
  reports: '1691699018736263170',
  /** Merchants who may publish official work of the platform. */
  officialWork: '1702913586240184322',
} as const

/** A `roleName` that holds it may set up the attendance by WiFi. */
export const attendanceRole = 'WiFi管理专员'

export type RoleId = (typeof roles)[keyof typeof roles]

export const roleNames: Record<RoleId, string> = {
  [roles.merchant]: '商家',
  [roles.operations]: '运营',
  [roles.entryAudit]: '入驻审核',
  [roles.taskAudit]: '任务审核',
  [roles.complaints]: '投诉处理',
  [roles.reports]: '举报处理',
  [roles.officialWork]: '官方工作',
}
