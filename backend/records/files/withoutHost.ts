import { existsSync } from 'node:fs'
import { addressForms } from '../../core/app'
import { db, name } from '../../core/database'
import { schema } from '../../core/schema'
import { placeOf, wantedFile } from './fileHost'

/**
 * Pages send and show the full addresses of files. Kept is only the path, since the host is whichever one a browser has
 * used: others come by another one, and domains change. This holds for every text, also where addresses stand in the
 * middle of it. What lies on other hosts stays as it is.
 */
const full = /https?:\/\/[^\s"'<>\\,/]+(\/files\/(upFiles\/[\w./-]+))/gi
const isHere = (path: string) => existsSync(placeOf(wantedFile(path).path))

export const withoutHost = (text: string) =>
  text.includes('/files/upFiles/')
    ? text.replace(full, (address, path: string, place: string) => (isHere(place) ? path : address))
    : text

const bare = /(?<![\w.:/\]-])\/files\/upFiles\//g
export const withHost = (text: string, host: string) => text.replace(bare, `${host}/files/upFiles/`)

addressForms({ kept: withoutHost, told: withHost })

function dropHosts() {
  if (!db.one('SELECT 1 FROM files LIMIT 1 -- reads all: no more than one')) return
  const columns = db.all<{ table_name: string; column_name: string }>(
    `SELECT tables.name AS table_name, columns.name AS column_name
     FROM sqlite_schema AS tables JOIN pragma_table_info(tables.name) AS columns
     WHERE tables.type = 'table' AND columns.type = 'TEXT'`,
  )
  for (const { table_name, column_name } of columns) {
    const [table, column] = [name(table_name), name(column_name)]
    const found = db.all<{ text: string }>(
      `SELECT DISTINCT ${column} AS text FROM ${table} WHERE ${column} LIKE '%://%/files/upFiles/%' -- reads all: once`,
    )
    for (const { text } of found) {
      const path = withoutHost(text)
      if (path !== text) db.run(`UPDATE ${table} SET ${column} = ? WHERE ${column} = ? -- reads all: once`, path, text)
    }
  }
}
schema('filePaths', [{ name: 'paths without their host', run: dropHosts }])
