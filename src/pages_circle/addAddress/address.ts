import type { ParsedAddress } from '@contract/customers/addresses'

export interface AddressForm {
  name: string
  phone: string
  province: string
  city: string
  area: string
  detail: string
  /** The text that the others can be read from. */
  pasted: string
}

export const emptyAddress = (): AddressForm => ({
  name: '',
  phone: '',
  province: '',
  city: '',
  area: '',
  detail: '',
  pasted: '',
})

type Fields = Partial<AddressForm>
const filled = (fields: Record<string, unknown>): Fields =>
  Object.fromEntries(Object.entries(fields).flatMap(([name, value]) => (value ? [[name, `${value}`]] : [])))

/** What was read from a pasted text. */
export const fieldsIn = ({ name, mobile, phone, province, city, area, detail }: ParsedAddress): Fields =>
  filled({ name, phone: mobile || phone, province, city, area, detail })

const differs = (values: AddressForm, found: Fields, names: (keyof AddressForm)[]) =>
  names.some((name) => found[name] && values[name] && found[name] !== values[name])
const nowhere = { province: '', city: '', area: '', detail: '' }

/** What a text changes in the form: neither another person's address nor a part of another place stays beside it. */
export function filledBy(values: AddressForm, found: Fields): Fields {
  const known = (['name', 'phone'] as const).some((name) => found[name] && found[name] === values[name])
  const another = !known && differs(values, found, ['name', 'phone'])
  const elsewhere = another || differs(values, found, ['province', 'city', 'area'])
  return { ...(another && { name: '', phone: '' }), ...(elsewhere && nowhere), ...found }
}

/** The address that another page hands over to be edited. One that can't be read begins an empty form. */
export function handedAddress(data: unknown) {
  let given: Record<string, unknown>
  try {
    given = typeof data === 'string' ? JSON.parse(data) : data
    if (!given || typeof given !== 'object') return
  } catch {
    return
  }
  const { id, customerId, name, phone, province, city, area, detail, address } = given
  const fields = filled({ name, phone, province, city, area, detail: detail || address })
  const place = [fields.province, fields.city, fields.area, fields.detail].join('')
  const pasted = [fields.name, fields.phone, place].filter(Boolean).join(',')
  return { id: `${id ?? ''}`, customerId: `${customerId ?? ''}`, form: { ...emptyAddress(), ...fields, pasted } }
}

/** Of what was found, only the fields that are still empty. */
export const gapsOf = (values: AddressForm, found: Fields): Fields =>
  Object.fromEntries(Object.entries(found).filter(([name]) => !values[name as keyof AddressForm]))
