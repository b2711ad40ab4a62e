/*
 * Checks by id which address an order begins with; an undefined id means that none is offered.
 */
import { expect, it } from 'vitest'
import type { ShippingAddress } from '@contract/people/addresses'
import { offeredAddress } from './offered'

const address = (id: string, default_address = 0, address_province_name = '河南省') =>
  ({ id, default_address, address_province_name }) as ShippingAddress
const [a, b, c] = [address('a'), address('b', 1), address('c')]

// A chosen id shuts out the default: with c chosen but gone, b isn't offered in its place although
// it is the default.
it.each([
  ['the default', [a, b, c], '', 'b'],
  ['the last of several defaults', [b, address('d', 1)], '', 'd'],
  ['the first without a default', [a, c], '', 'a'],
  ['the one that was chosen before', [a, b, c], 'c', 'c'],
  ['none once the chosen one is gone', [a, b], 'c', undefined],
  ['none that has no province', [address('e', 1, '')], '', undefined],
])('%s', (_, addresses, chosen, offered) => {
  expect(offeredAddress(addresses, chosen)?.id).toBe(offered)
})
