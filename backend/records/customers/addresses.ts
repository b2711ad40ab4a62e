/*
 * Keeps the delivery addresses of customers, offers them as the form table KHDZ and turns pasted
 * text into address fields. Adding and editing both pass through `check`, which settles the phone
 * number and makes a customer's sole address the default. Another default is chosen through an
 * endpoint of its own.
 */
import { customerAddressLimits } from '../../../contract/customers/addresses'
import { isMobileNumber } from '../../../contract/numbers'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { text } from '../../core/read'
import { refuse } from '../../core/refuse'
import { limited } from '../../core/room'
import { schema } from '../../core/schema'
import { table } from '../forms/tables'
import { entriesOf } from '../system/dictionaries'
import { customerOf } from './customers'
import { addressParser } from './parseAddress'

/** Where customers' parcels go. An edit hands over a new number as `phone_star`, which is empty at all other times. */
schema('customerAddresses', [
  `CREATE TABLE customer_addresses (
    id TEXT PRIMARY KEY,
    customer_id TEXT NOT NULL REFERENCES customers (id) ON DELETE CASCADE,
    name TEXT NOT NULL,
    receiver_phone TEXT NOT NULL,
    phone_star TEXT NOT NULL DEFAULT '',
    province TEXT NOT NULL,
    city TEXT NOT NULL,
    district TEXT NOT NULL,
    address TEXT NOT NULL,
    is_default_address INTEGER NOT NULL DEFAULT 0,
    analyzing_information TEXT NOT NULL DEFAULT ''
  ) STRICT;
  CREATE INDEX customer_addresses_of ON customer_addresses (customer_id)`,
])
limited('customer_addresses', { of: 'customer_id', most: 50, full: '这位客户最多保存50个地址，请修改一个不用的地址。' })

/**
 * These columns can be written both when adding and when editing. `receiver_phone` isn't among
 * them: an edit changes it only by way of `phone_star`.
 */
const written = ['name', 'province', 'city', 'district', 'address', 'analyzing_information'] as const
const needed = {
  name: '姓名不能为空',
  province: '省份不能为空',
  city: '城市不能为空',
  district: '区县不能为空',
  address: '详细地址不能为空',
}

table('KHDZ', {
  table: 'customer_addresses',
  columns: ['customer_id', 'receiver_phone', 'is_default_address', ...written],
  // They go with their customer, whoever has written them down.
  owner: () => ({ id: null }),
  // Lets a partner read the addresses of the customers they hold now, so access moves along when a
  // customer changes partner.
  alsoReads: ({ id }) => [
    'SELECT id FROM customer_addresses WHERE customer_id IN (SELECT id FROM customers WHERE partner_id = ?)',
    id,
  ],
  add: ['customer_id', 'receiver_phone', ...written],
  edit: ['phone_star', ...written],
  long: customerAddressLimits,
  check(row, caller) {
    const customer = customerOf(caller, row.customer_id, 503)
    for (const [field, problem] of Object.entries(needed)) if (!text(row[field]).trim()) refuse(problem)
    // A number in `phone_star` wins over the stored one; when it is empty, the old number stays
    // and is checked again.
    const receiver_phone = text(row.phone_star) || text(row.receiver_phone)
    if (!isMobileNumber(receiver_phone)) refuse('请输入正确的11位手机号')
    // The row itself is left out of the search, so editing a customer's only address finds no
    // others and keeps it the default. With others present, the flag isn't touched.
    const others = db.one('SELECT 1 FROM customer_addresses WHERE customer_id = ? AND id <> ?', customer.id, row.id)
    return {
      receiver_phone,
      phone_star: '',
      analyzing_information: text(row.analyzing_information),
      ...(!others && { is_default_address: 1 }),
    }
  },
})

endpoint('GET /tarvoPartner/public/erpcustomer/updateDefaultAddress', { for: 'user' }, (caller, sent) => {
  const { id } = customerOf(caller, sent.customer_id, 503)
  // The address must belong to this very customer. Were an unknown id let through, the update
  // below would match no row and leave the customer without a default.
  const address = db.one<{ id: string }>(
    'SELECT id FROM customer_addresses WHERE id = ? AND customer_id = ?',
    text(sent.id),
    id,
  )
  if (!address) return refuse('没有找到这个地址，请返回后重试。')
  // One statement sets the chosen row to 1 and the customer's others to 0, so there are never two
  // defaults in between.
  db.run('UPDATE customer_addresses SET is_default_address = (id = ?) WHERE customer_id = ?', address.id, id)
  return null
})

/**
 * Built once when the module loads and shared by all requests.
 */
const parseAddress = addressParser(entriesOf('fa_erp_area'))
endpoint(
  'POST /tarvoPartner/public/erpcustomer/addressParse',
  { for: 'user', long: { address: customerAddressLimits.analyzing_information } },
  (_caller, sent) => parseAddress(text(sent.address)),
)
