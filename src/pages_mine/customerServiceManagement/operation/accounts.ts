/*
 * Turns a user or merchant account into labelled rows and counts the days of a ban. The card and
 * the list read before a ban is ended are built from the same ban rows, so a change to one of
 * those shows in both. Dates pass through one helper that writes them with dots.
 */
import { replaceDateDashes } from '@/common/util/dateText'
import { moment } from '@/common/util/moment'
import type { DetailRow } from '@/components/DetailRows.vue'
import type { MerchantAccount, UserAccount } from '@contract/people/bans'

export type Account = UserAccount | MerchantAccount

/**
 * The presence of the key decides, not its value, so a merchant whose entry type is 0 is still
 * told from a user.
 */
export const isMerchant = (account: Account): account is MerchantAccount => 'entry_type' in account
/**
 * The state is compared as a number, so "1" and 1 both mean banned.
 */
export const isBanned = ({ state }: Account) => Number(state) === 1

/** Not everybody has given themselves a name. */
export const nameOf = (account: Account) =>
  account.name || (isMerchant(account) ? account.contact_number : account.phone)

/**
 * A null date goes on as empty text, because the replacing works on a string.
 */
const dotted = (date: string | null) => replaceDateDashes(date ?? '', '.')
export const period = (first: string | null, last: string | null) => `${dotted(first)} - ${dotted(last)}`

const when = (account: Account): DetailRow => ({
  label: '封号时间',
  text: period(account.start_time_sealing, account.end_time_sealing),
  warns: true,
})
const why = (account: Account): DetailRow => ({ label: '封号原因', text: account.reason_for_suspension ?? '' })
const who = (account: Account): DetailRow => ({ label: '封号人员', text: account.sealing_operation_name ?? '' })

/**
 * A user's card adds period, author and reason of a ban; a merchant's adds the period alone. Rows
 * that don't apply are spread from an empty array, which leaves no gap and keeps the order of the
 * others.
 */
export function accountRows(account: Account): DetailRow[] {
  if (!isMerchant(account)) {
    return [
      { label: '昵称', text: account.name },
      { label: '手机号', text: account.phone },
      { label: '注册时间', text: dotted(account.job_date) },
      ...(isBanned(account) ? [when(account), who(account), why(account)] : []),
    ]
  }
  return [
    { label: '商家名称', text: account.name },
    { label: '手机号', text: account.contact_number },
    { label: '注册时间', text: dotted(account.create_date) },
    { label: '入驻时间', text: dotted(account.job_date) },
    ...(isBanned(account) ? [when(account)] : []),
    ...(Number(account.entry_type) === 1
      ? [
          { label: '公司名称', text: account.company_name },
          { label: '公司地址', text: account.company_address },
        ]
      : []),
  ]
}

/** What staff read before they end a ban. */
export const banRows = (account: Account): DetailRow[] => [
  when(account),
  why(account),
  who(account),
  { label: '操作时间', text: dotted(account.sealing_operation_time) },
]

/** Both days are banned. */
export const daysOf = (first: string, last: string) =>
  first && last ? Math.round(Math.abs(moment(last).valueOf() - moment(first).valueOf()) / 86_400_000) + 1 : 0
