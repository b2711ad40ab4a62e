import writeExcelFile, { type Row } from 'write-excel-file/node'
import { app } from '../../core/app'
import { tickets } from '../../core/tickets'

interface Column {
  heading: string
  width: number
}

/** Texts are written as texts, so nothing that somebody has typed runs as a formula. */
export const textCell = (value: string) => ({ value, type: String })
export const amountCell = (value: number) => ({ value, type: Number, format: '0.00' })

/**
 * Tables that users download as Excel files. The phone's download sends no session, so the address itself is the
 * secret: it holds a ticket that only this user was given, for an hour. The rows are read when the file is fetched.
 */
export function sheets<Wanted>(kind: string, sheet: string, columns: Column[], rows: (wanted: Wanted) => Row[]) {
  const wanted = tickets<Wanted>('1h')
  const headings = columns.map(({ heading }) => ({ ...textCell(heading), fontWeight: 'bold' as const }))

  app.get(`/exports/${kind}/:ticket/:name`, async (c) => {
    const asked = wanted.find(c.req.param('ticket'))
    if (!asked) return c.text('Not found', 404)
    const widths = columns.map(({ width }) => ({ width }))
    const file = writeExcelFile([headings, ...rows(asked)], { sheet, columns: widths, stickyRowsCount: 1 })
    return c.body(new Uint8Array(await file.toBuffer()), 200, {
      'Content-Type': 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
      'Content-Disposition': `attachment; filename="${c.req.param('name').replace(/[^\w.-]/g, '')}"`,
      'Cache-Control': 'private, no-store',
    })
  })

  /** The file's address on the app's own host. */
  return (asked: Wanted, name: string) => `/exports/${kind}/${wanted.issue(asked)}/${name}.xlsx`
}
