/*
 * Keeps the shipping addresses of users, at most 100 each, and copies one into the fields of an
 * order. The generic table 'SHDZ' handles adding, editing and deleting: `check` refuses incomplete
 * rows, and `stored` then settles which address is the default. Regions are saved as dictionary
 * entries and become readable text only in `parcelTo`.
 */
import { isMobileNumber } from '../../../contract/numbers'
import { addressLimits, type ShippingAddress } from '../../../contract/people/addresses'
import type { Caller } from '../../core/caller'
import { db } from '../../core/database'
import { owned } from '../../core/owned'
import { text } from '../../core/read'
import { refuse } from '../../core/refuse'
import { limited } from '../../core/room'
import { schema } from '../../core/schema'
import { table } from '../forms/tables'
import { dictText, hasEntry } from '../system/dictionaries'
import { whenClosing } from './closing'

/** Where a user's parcels go. */
schema('addresses', [
  `CREATE TABLE addresses (
    id TEXT PRIMARY KEY,
    userid TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    create_time TEXT NOT NULL,
    name TEXT NOT NULL,
    phone_number TEXT NOT NULL,
    address_province TEXT NOT NULL,
    address_city TEXT NOT NULL,
    address_area TEXT NOT NULL,
    details_address TEXT NOT NULL,
    default_address INTEGER NOT NULL DEFAULT 0
  ) STRICT;
  CREATE INDEX addresses_of_user ON addresses (userid)`,
])
limited('addresses', { of: 'userid', most: 100, full: '最多保存100个收货地址，请先删除不用的。' })
// Closing an account only overwrites its row in users, so ON DELETE CASCADE doesn't fire and the
// addresses have to be deleted here.
whenClosing(({ id }) => void db.run('DELETE FROM addresses WHERE userid = ?', id))

const regions = 'dict_sqcc_departure_city'
/**
 * The order counts: `parcelTo` takes province, city and area by position.
 */
const areas = ['address_province', 'address_city', 'address_area'] as const
const written = ['name', 'phone_number', ...areas, 'details_address', 'default_address'] as const

function check(row: Record<string, unknown>) {
  if (!text(row.name).trim()) refuse('收货人不能为空！')
  if (text(row.name).length > addressLimits.name) refuse(`收货人最多${addressLimits.name}个字。`)
  if (!isMobileNumber(text(row.phone_number))) refuse('请输入正确的手机号!')
  // A region that the dictionary doesn't have is refused like an empty one.
  if (!areas.every((area) => text(row[area]) && hasEntry(regions, row[area]))) refuse('所在地区不能为空！')
  if (!text(row.details_address).trim()) refuse('详细地址不能为空！')
  // Turns whatever was sent into the number that the strict column takes: '1' gives 1, anything
  // else 0.
  return { default_address: text(row.default_address) === '1' ? 1 : 0 }
}

table('SHDZ', {
  table: 'addresses',
  inFull: true,
  columns: ['userid', 'create_time', ...written],
  owner: ({ id }) => ({ userid: id }),
  add: written,
  edit: written,
  long: addressLimits,
  delete: true,
  texts: { address_province: regions, address_city: regions, address_area: regions },
  check,
  // There is one default, or parcels would go on to the one that was the default before.
  stored({ id, default_address }, caller) {
    // Only a row stored as the default clears the others. Saving one with 0 changes no other row,
    // so a user may have no default at all.
    if (default_address) db.run('UPDATE addresses SET default_address = 0 WHERE userid = ? AND id <> ?', caller.id, id)
  },
})

const addresses = owned<ShippingAddress>('addresses', 'userid')

/** The address as an order keeps it, whatever becomes of the record. */
export function parcelTo(caller: Caller, id: unknown) {
  const address = addresses.of(caller).get(id, '请选择地址信息')
  // The city is what an order calls its market. The texts are taken as present below, since
  // `check` let in only regions that the dictionary had.
  const [province, market, area] = areas.map((name) => dictText(regions, address[name]))
  return {
    shipping_address_id: address.id,
    recipients: address.name,
    recipients_phone: address.phone_number,
    receiving_province: province!,
    receiving_market: market!,
    receiving_area: area!,
    receiving_address: address.details_address,
  }
}
