import { isDone } from '@/subjects/messages/cards/press'
import { readObject } from '@/subjects/messages/cards/target'
import type { ProcessingCenterCard } from '@contract/messages'

/** Cards of this rule ask the user to call a customer. */
const callTrigger = '2121133826692165634'

/** What the foot of a card's page offers. */
export function buttonsOf(card: ProcessingCenterCard) {
  const hints = readObject(card.front_end_parameters) ?? {}
  const phone = `${hints.customer_phone ?? ''}`.replace(/\D/g, '')
  const action = !!card.button_name && (!!card.button_path || !isDone(card))
  return {
    help: Number(card.show_help) === 1,
    /** The customer's number, when there is one to call. */
    phone: `${card.trigger_id}` === callTrigger && phone.length >= 6 ? phone : '',
    scripts: 'language' in hints,
    action,
    details: !action && card.button_path === '/pages_message/feedbackDetails',
  }
}
