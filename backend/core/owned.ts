import type { PageResult } from '../../contract/envelope'
import type { Caller } from './caller'
import { db, name, type Value } from './database'
import { newId } from './ids'
import { letPass } from './passing'
import { page, text } from './read'
import { refuse } from './refuse'

type Owner = Pick<Caller, 'id' | 'staffId'>

/**
 * Rows that belong to somebody. The table names its owner's column once, and handlers read, change and
 * remove rows through their owner, so an id from a request never opens somebody else's:
 *
 *     const takes = owned<Take>('takes', 'user_id')
 *
 *     const mine = takes.of(caller)
 *     mine.get(sent.id)                                        // the row; refused when it isn't the caller's
 *     mine.all('SELECT * FROM mine WHERE state = ? ORDER BY id', 10)
 *     mine.page(sent, 'SELECT mine.id, title FROM mine JOIN tasks ON tasks.id = task_id')
 *     mine.add({ task_id: task.id, state: 10 })                // its id and owner fill in by themselves
 *     mine.change(sent.id, { note: text(sent.note) })
 *     mine.remove(sent.id)
 *     mine.removeAll()
 *
 * A row with two sides has a line for each: `const received = owned<Take>('takes', 'merchant_id')`. Where the
 * column holds the id of a staff record, say so: `owned<Card>('bank_cards', 'parent_id', 'staffId')`.
 */
export function owned<Row extends { id: string }>(table: string, column: string, by: keyof Owner = 'id') {
  const rows = `${name(table)} WHERE ${name(column)} = ?`
  const everything = 'SELECT * FROM mine ORDER BY id DESC'
  /** The statement sees the owner's rows only, under the name "mine". */
  const among = (sql: string) => `WITH mine AS (SELECT * FROM ${rows}) ${sql}`

  function of(owner: Owner) {
    const mine = {
      all: <R = Row>(sql = everything, ...values: Value[]) => db.all<R>(among(sql), owner[by], ...values),

      page: <R = Row>(
        sent: { pageNo?: unknown; pageSize?: unknown },
        sql = everything,
        ...values: Value[]
      ): PageResult<R> => page<R>(sent, among(sql), owner[by], ...values),

      get(id: unknown, missing = '没有找到这条记录，请返回后重试。', refusalCode?: number) {
        letPass(table, text(id))
        return mine.all('SELECT * FROM mine WHERE id = ?', text(id))[0] ?? refuse(missing, refusalCode)
      },

      add(row: Record<string, Value>) {
        const id = newId()
        db.insert(table, { id, ...row, [column]: owner[by] })
        return mine.get(row.id ?? id)
      },

      /** Answers the row as it is then. */
      change(id: unknown, changes: Record<string, Value>) {
        const row = mine.get(id)
        db.update(table, row.id, changes)
        return mine.get(row.id)
      },

      remove: (id: unknown) => void db.remove(table, mine.get(id).id),

      removeAll: () => void db.run(`DELETE FROM ${rows}`, owner[by]),
    }
    return mine
  }

  return {
    of,
    /** For the relations of `life`: `who: { talent: takes.isOf }`. */
    isOf: (row: Row, caller: Owner) => (row as Record<string, unknown>)[column] === caller[by],
  }
}
