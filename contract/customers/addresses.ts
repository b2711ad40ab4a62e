import type { Endpoint } from '../envelope'

/** Where a customer's parcels go: a row of the table "KHDZ". */
export interface CustomerAddress {
  id: string
  customer_id: string
  name: string
  receiver_phone: string
  /** Another number, sent to take the place of the `receiver_phone`. */
  phone_star?: string
  /** Names, no ids. */
  province: string
  city: string
  district: string
  address: string
  is_default_address: number
  /** The text that it was read from. */
  analyzing_information: string
}

/** What a pasted text tells; the rest is missing. */
export interface ParsedAddress {
  name?: string
  mobile?: string
  phone?: string
  province?: string
  city?: string
  area?: string
  detail?: string
}

export const customerAddressLimits = { name: 25, address: 200, analyzing_information: 500 } as const

export interface CustomerAddressesApi {
  'POST /tarvoPartner/public/erpcustomer/addressParse': Endpoint<{ zorUserId: string; address: string }, ParsedAddress>
  'GET /tarvoPartner/public/erpcustomer/updateDefaultAddress': Endpoint<{ id: string; customer_id: string }, null>
}

declare module '../envelope' {
  interface Api extends CustomerAddressesApi {}
}

declare module '../forms/tables' {
  interface TableRecords {
    KHDZ: CustomerAddress
  }
}
