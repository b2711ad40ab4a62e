/** Where a user's parcels go: a row of the table "SHDZ", which only its owner reads. */
export interface ShippingAddress {
  id: string
  userid: string
  name: string
  phone_number: string
  /** Values of the dictionary "dict_sqcc_departure_city"; their names stand beside them. */
  address_province: string
  address_province_name: string
  address_city: string
  address_city_name: string
  address_area: string
  address_area_name: string
  details_address: string
  /** 1: the one that is offered first. A new one takes the mark from the last. */
  default_address: number
}

export const addressLimits = { name: 25, details_address: 120 } as const

declare module '../forms/tables' {
  interface TableRecords {
    SHDZ: ShippingAddress
  }
}
