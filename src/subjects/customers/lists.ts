import { tellProblem } from '@/common/service/told'
import { storage } from '@/platform/storage'
import { customerSigns as signs } from '@contract/customers/customers'
import type { PageRequest, StatsResponse } from '@contract/envelope'
import { isMobileNumber, searchedPerson } from '@contract/numbers'
import { $Router } from '@/services'

declare module '@/platform/storage' {
  interface StoredValues {
    /** The customers tab asks for its list anew when it is shown next. */
    refreshCircle: boolean
  }
}

export const renewCustomersTab = () => storage.set('refreshCircle', true)

/** `circleType`: the group by which a customer or a list was reached. */
export const circleTypes = { fresh: 1, starred: 2, worthless: 3, feed: 4, pool: 7, none: 8, subsidy: 9 } as const

/** A whole number finds a customer by phone, however it was pasted; anything else by name. */
export function searchField(text: string) {
  const wanted = searchedPerson(text)
  return isMobileNumber(wanted) ? { phone: wanted } : { name: wanted }
}

/** The group that a customer's sign puts them in. */
export const typeOfSign = (sign: unknown) =>
  ({ [signs.starred]: circleTypes.starred, [signs.worthless]: circleTypes.worthless })[Number(sign)] ?? circleTypes.feed

export const openCustomer = (id: string, circleType: number, from = '') =>
  $Router.push({ name: 'circleFriendDetails', params: { circleType, id, from } })

/** The statistics back end names the same page otherwise. */
export const statsPage = ({ pageNo, pageSize }: PageRequest) => ({ page: pageNo, limit: pageSize })

/** The lists of customers' doings tell a success by their message alone. Says why they were refused, too. */
export function fromCircle<Answer extends StatsResponse>(answer: Answer): Answer {
  const fine = answer.codemsg === 'success'
  if (!fine) tellProblem(answer.status, answer.codemsg)
  return { ...answer, status: fine ? '0000' : '1' }
}
