/*
 * Lets the user pick one contact, by default with the browser's own contact picker, and reduces
 * the answer to one name and one number.
 */
import { facility } from './facility'
import { cancelled, PhoneError } from './phoneError'

export interface Contact {
  name: string
  phone: string
}

export interface Contacts {
  chooseContact(): Promise<Contact>
}

interface ContactPicker {
  select(fields: ['name', 'tel']): Promise<{ name?: string[]; tel?: string[] }[]>
}

const browser: Contacts = {
  async chooseContact() {
    const { contacts } = navigator as Navigator & { contacts?: ContactPicker }
    if (!contacts) throw new PhoneError('当前浏览器无法读取通讯录，请手动填写')
    const [chosen] = await contacts.select(['name', 'tel'])
    // An empty answer means that nobody was picked, which counts as cancelling.
    if (!chosen) throw cancelled()
    // Only the first number is taken, without blanks and hyphens: "138 0000-0000" becomes
    // "13800000000".
    return { name: chosen.name?.[0] ?? '', phone: chosen.tel?.[0]?.replace(/\s|-/g, '') ?? '' }
  },
}

export const { chooseContact, provide: provideContacts } = facility(browser)
