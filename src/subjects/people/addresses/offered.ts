import type { ShippingAddress } from '@contract/people/addresses'

/** The address that an order begins with: the one last chosen, else the user's default, else the first there is. */
export function offeredAddress(addresses: ShippingAddress[], chosenId = '') {
  const offered = chosenId
    ? addresses.find(({ id }) => id === chosenId)
    : (addresses.findLast(({ default_address }) => Number(default_address) === 1) ?? addresses[0])
  // No parcel finds its way without a province.
  return offered?.address_province_name ? offered : undefined
}

export const placeOf = (address: ShippingAddress) =>
  [address.address_province_name, address.address_city_name, address.address_area_name, address.details_address]
    .filter(Boolean)
    .join(' ')
