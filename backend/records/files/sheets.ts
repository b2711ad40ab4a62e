import { app, hostOf } from '../../core/app'
import { beside } from '../../core/beside'
import type { Caller } from '../../core/caller'
import { checkRate } from '../../core/endpoint'
import { tickets } from '../../core/tickets'
import type { Cell, Column } from '../../beside/sheet'
import { withHost } from './withoutHost'

/**
 * Tables that users download as Excel files. The phone's download sends no session, so the address itself is the
 * secret: it holds a ticket that only this user was given, for an hour. The rows are read when the file is fetched.
 */
export function sheets<Wanted>(kind: string, name: string, columns: Column[], rows: (wanted: Wanted) => Cell[][]) {
  const wanted = tickets<{ asked: Wanted; user: string }>('1h')

  app.get(`/exports/${kind}/:ticket/:name`, async (c) => {
    const { asked, user } = wanted.find(c.req.param('ticket')) ?? {}
    if (!asked || !user) return c.text('Not found', 404)
    // By whatever addresses: everybody's photos wait behind the files of one who fetches them without end.
    checkRate('exports', 10, user)
    const host = hostOf(c)
    const told = (cell: Cell) => (Array.isArray(cell) ? cell.map((address) => withHost(address, host)) : cell)
    const cells = rows(asked).map((row) => row.map(told))
    const file = await beside(user, 'sheet', name, columns, cells)
    return c.body(new Uint8Array(file), 200, {
      'Content-Type': 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
      'Content-Disposition': `attachment; filename="${c.req.param('name').replace(/[^\w.-]/g, '')}"`,
      'Cache-Control': 'private, no-store',
    })
  })

  /** The file's address on the app's own host. */
  return ({ id: user }: Pick<Caller, 'id'>, asked: Wanted, name: string) =>
    `/exports/${kind}/${wanted.issue({ asked, user })}/${name}.xlsx`
}
