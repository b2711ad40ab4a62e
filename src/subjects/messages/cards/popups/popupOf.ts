import { cardButtons, cardTitles, type ProcessingCenterCard } from '@contract/messages'
import { readObject } from '../target'

export type PopupKind = 'visit' | 'followUp' | 'product' | 'photos' | 'review'

const byFlag: Record<string, PopupKind> = {
  Interaction: 'visit',
  FollowUp: 'followUp',
  Product: 'product',
  General: 'photos',
}

export const isHealthReview = ({ button_name, title }: Pick<ProcessingCenterCard, 'button_name' | 'title'>) =>
  button_name === cardButtons.review && title === cardTitles.healthReview

/** What a card hands to what works on it. */
export const parametersOf = (card: Pick<ProcessingCenterCard, 'interface_parameter_transmission'>) =>
  readObject(card.interface_parameter_transmission) ?? {}

export const customerIdOf = (card: Pick<ProcessingCenterCard, 'interface_parameter_transmission'>) =>
  `${parametersOf(card).customer_id ?? ''}`

type Card = Pick<
  ProcessingCenterCard,
  'button_name' | 'title' | 'front_end_parameters' | 'interface_parameter_transmission'
>

/** The popup in which a card is worked on; nothing for one that this version doesn't know. */
export function popupOf(card: Card): PopupKind | undefined {
  if (isHealthReview(card)) return 'review'
  const kind = byFlag[`${readObject(card.front_end_parameters)?.pop_flag ?? ''}`]
  // Nobody can be followed up who isn't named.
  return kind === 'followUp' && !customerIdOf(card) ? undefined : kind
}
