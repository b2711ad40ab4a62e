import { db } from '../../core/database'
import { schema } from '../../core/schema'
import { table } from '../forms/tables'

/** What the operator sets and everybody may read: fees, offers and the like, by type and name. */
schema('configuration', [
  `CREATE TABLE configuration (
    id TEXT PRIMARY KEY,
    type TEXT NOT NULL,
    name TEXT NOT NULL,
    config_key TEXT NOT NULL,
    config_value TEXT NOT NULL,
    UNIQUE (type, name, config_key)
  ) STRICT`,
  "ALTER TABLE configuration ADD COLUMN remark TEXT NOT NULL DEFAULT ''",
])

export const configured = (type: string, name: string, key: string) =>
  db.one<{ config_value: string }>(
    'SELECT config_value FROM configuration WHERE type = ? AND name = ? AND config_key = ?',
    type,
    name,
    key,
  )?.config_value

/** Memberships on offer, in their order; the key tells for whom, the remark for how many days. */
export const offersFor = (kind: string) =>
  db.all<{ name: string; config_value: string; remark: string }>(
    "SELECT name, config_value, remark FROM configuration WHERE type = '会员' AND config_key = ? ORDER BY id",
    kind,
  )

/** Everything of one type. */
export const configurationOf = (type: string) =>
  db.all<{ name: string; config_key: string; config_value: string; remark: string }>(
    'SELECT name, config_key, config_value, remark FROM configuration WHERE type = ? ORDER BY id',
    type,
  )

table('XMPZ', {
  table: 'configuration',
  columns: ['type', 'name', 'config_key', 'config_value'],
  owner: () => ({}),
  open: true,
})
