/*
 * Converts an address between the stored record and the form, and checks the form in between.
 * `formOf` joins province, city and area into `all_value`, and `recordOf` splits them again.
 */
import type { ShippingAddress } from '@contract/people/addresses'

/** An address as it is filled in; the region is one field, its values joined by ",". */
export const formOf = (address?: ShippingAddress) => ({
  name: address?.name ?? '',
  phone_number: address?.phone_number ?? '',
  all_value: address ? [address.address_province, address.address_city, address.address_area].join() : '',
  details_address: address?.details_address ?? '',
  default_address: Number(address?.default_address ?? 0),
})
type AddressForm = ReturnType<typeof formOf>

/**
 * Each field gets its message, or `false` when it is fine.
 */
export const checks = ({ name, phone_number: phone, all_value, details_address }: AddressForm) => ({
  name: !name.trim() && '收货人不能为空！',
  phone_number: phone ? !/^1[1-9]\d{9}$/.test(phone) && '请输入正确的手机号!' : '手机号码不能为空！',
  all_value: !all_value && '所在地区不能为空！',
  details_address: !details_address.trim() && '详细地址不能为空！',
})

export function recordOf({ all_value, ...fields }: Partial<AddressForm>) {
  // Changes that don't touch the region leave its three fields out, rather than overwriting them
  // with empty texts.
  if (all_value === undefined) return fields
  const [address_province = '', address_city = '', address_area = ''] = all_value.split(',')
  return { ...fields, address_province, address_city, address_area }
}
