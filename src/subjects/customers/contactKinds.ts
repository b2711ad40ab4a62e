/*
 * Describes two popups about a customer, the return visit and the follow-up, as data: their texts,
 * their choices and their request. Both take the same `Contact`; each `send` renames its fields
 * for its own endpoint and adds the signed-in staff member from the stored user info.
 */
import { $http, getStoredUserInfo } from '@/services'
import {
  customerSigns as signs,
  followUpNames,
  followUpResults as results,
  signNames,
  type CustomerBrief,
  type CustomerSign,
  type FollowUpResult,
} from '@contract/customers/customers'
import type { Choice } from '@/components/choice'
import type { ApiResponse } from '@contract/envelope'
import type { Intention } from '@contract/intention'
import { isOneOf } from '@contract/states'

/** What was said with a customer. */
interface Contact extends Intention {
  customer: Pick<CustomerBrief, 'id' | 'platform_customer_id'>
  /**
   * Its meaning depends on the kind: a customer sign for `visit`, a result for `followUp`. Each
   * `send` casts it unchecked, so it has to come from the `choices` of the same kind.
   */
  choice: number
  next: string
  content: string
  imageList: string[] | ''
}

/** How the popups about a customer differ. */
interface ContactKind {
  title: string
  /** What the choice and the next date are called. */
  choice: string
  date: string
  placeholder: string
  choices: Choice<number>[]
  /** The choice that it begins with. */
  first: (customer: CustomerBrief) => number
  send: (contact: Contact) => Promise<ApiResponse>
  done: string
}

export interface ContactProps {
  kind: ContactKind
  customerId: string
  /** The card that asks for it, which is done then. */
  cardId?: string
}

/** A return visit: the customer is judged anew. */
export const visit: ContactKind = {
  title: '设置回访提醒',
  choice: '客户类型',
  date: '下次回访日期',
  placeholder: '请输入本次沟通的内容',
  choices: [signs.ordinary, signs.starred, signs.worthless].map((value) => ({ value, text: signNames[value] })),
  // The popup opens on the customer's present sign; a value outside the known signs begins as
  // ordinary.
  first: ({ sign }) => (isOneOf(Object.values(signs), sign) ? sign : signs.ordinary),
  // `customer`, `choice` and `next` are taken out so that they don't travel under these names.
  // What remains, such as `content` and `imageList`, is spread first, so the fields named below it
  // win.
  send({ customer, choice, next, ...contact }) {
    const { staffId = '', worker_id = '' } = getStoredUserInfo()
    return $http.post('/tarvoPartner/public/addVisitRecord', {
      ...contact,
      servicer_id: staffId,
      customer_id: customer.id,
      tarvo_id: customer.platform_customer_id,
      customer_type: choice as CustomerSign,
      next_visit_time: next,
      platform_servicer_id: worker_id,
    })
  },
  done: '回访提醒设置成功',
}

export const followUp: ContactKind = {
  title: '跟进',
  choice: '跟进结果',
  date: '下次跟进日期',
  placeholder: '请输入跟进内容',
  choices: Object.values(results).map((value) => ({ value, text: followUpNames[value] })),
  // Unlike a visit, this begins the same for whichever customer it is.
  first: () => results.noAnswer,
  send: ({ customer, choice, next, ...contact }) =>
    $http.post('/customer/service/addVisitRecord', {
      ...contact,
      fk_basic_staff_id: getStoredUserInfo().staffId ?? '',
      customer_id: customer.id,
      tarvo_id: customer.platform_customer_id,
      interactive_results: choice as FollowUpResult,
      next_interaction_time: next,
    }),
  done: '跟进成功',
}
