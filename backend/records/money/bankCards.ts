import type { ApplicationRecord } from '../../../contract/forms/tables'
import { isBankCard, isMobileNumber } from '../../../contract/numbers'
import type { Caller } from '../../core/caller'
import { db } from '../../core/database'
import { refuse } from '../../core/endpoint'
import { owned } from '../../core/owned'
import { needed, text } from '../../core/read'
import { limited } from '../../core/room'
import { schema, sealedIn } from '../../core/schema'
import { seal, unseal } from '../../core/secrets'
import { whenClosing } from '../people/closing'
import { table } from '../forms/tables'

/** The cards to which talents withdraw. */
schema('bankCards', [
  `CREATE TABLE bank_cards (
    id TEXT PRIMARY KEY,
    parent_id TEXT NOT NULL REFERENCES staff (id) ON DELETE CASCADE,
    parent_id_name TEXT NOT NULL,
    create_time TEXT NOT NULL,
    bank_name TEXT NOT NULL,
    branch_information TEXT NOT NULL,
    bank_card_number TEXT NOT NULL,
    account_holder TEXT NOT NULL,
    bind_mobile_number TEXT NOT NULL,
    place_account_opening TEXT NOT NULL
  ) STRICT;
  CREATE INDEX bank_cards_of_staff ON bank_cards (parent_id)`,
])
// They kept a name that the tax office had refused, after another one was proven.
schema('2026-12-25 12:23 bankCards', [
  `UPDATE bank_cards SET account_holder = staff.real_name FROM staff
   WHERE staff.id = parent_id AND is_information_complete = 1 AND staff.real_name > ''`,
])
sealedIn('bank_cards', 'bank_card_number')
limited('bank_cards', { of: 'parent_id', most: 20, full: '最多添加20张银行卡，您可以修改已有的银行卡。' })

/** Digits alone, or nothing when they are no card's. People type blanks between them. */
export function cardNumber(typed: unknown) {
  const digits = text(typed).replace(/\s/g, '')
  return /^\d+$/.test(digits) && isBankCard(digits) ? digits : ''
}

const typed = ['branch_information', 'bank_card_number', 'bind_mobile_number', 'place_account_opening'] as const

/** The holder is always the owner under their proven name: money for one person never goes to another. */
function checked(card: ApplicationRecord, { id, staffId }: Caller) {
  const owner = db.one<{ real_name: string; realname: string }>(
    'SELECT real_name, realname FROM staff JOIN users ON staff_id = staff.id WHERE users.id = ?',
    id,
  )
  const phone = text(card.bind_mobile_number).trim()
  return {
    parent_id: staffId,
    parent_id_name: owner?.realname ?? '',
    bank_name: '招商银行',
    branch_information: needed(card.branch_information, '请输入支行信息'),
    bank_card_number: seal(cardNumber(card.bank_card_number) || refuse('银行卡号格式不正确')),
    account_holder: owner?.real_name || refuse('请先完成实名认证，再添加银行卡。'),
    bind_mobile_number: isMobileNumber(phone) ? phone : refuse('手机号格式不正确'),
    place_account_opening: needed(card.place_account_opening, '请输入开户地'),
  }
}

const shown = (card: ApplicationRecord) =>
  'bank_card_number' in card ? { ...card, bank_card_number: unseal(card.bank_card_number) } : card

// Their owner alone reads them, and needs the whole number to change it.
table('YXKGL', {
  table: 'bank_cards',
  columns: ['parent_id', 'parent_id_name', 'create_time', 'bank_name', 'account_holder', ...typed],
  owner: ({ staffId }) => ({ parent_id: staffId }),
  add: typed,
  edit: typed,
  check: checked,
  read: shown,
})

const cards = owned<{ id: string; bank_card_number: string }>('bank_cards', 'parent_id', 'staffId')

export const ownsCard = (caller: Caller, number: string) =>
  cards
    .of(caller)
    .all()
    .some((card) => unseal(card.bank_card_number) === number)

whenClosing((caller) => cards.of(caller).removeAll())
