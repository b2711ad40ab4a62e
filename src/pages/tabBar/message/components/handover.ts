import { navigateTo } from '@/platform/pageStack'
import { storage } from '@/platform/storage'
import type { ProcessingCenterCard } from '@contract/messages'

declare module '@/platform/storage' {
  interface StoredValues {
    MSG_LIST: ProcessingCenterCard[]
    MSG_DETAIL_ITEM: ProcessingCenterCard
    MSG_LIST_NEED_REFRESH: number
    MSG_BACK_FROM_DETAIL: number
  }
}

/** What the message tab and the page of one card leave for each other. */
const list = 'MSG_LIST'
const opened = 'MSG_DETAIL_ITEM'
const changed = 'MSG_LIST_NEED_REFRESH'
const closed = 'MSG_BACK_FROM_DETAIL'

const sameId = (id: unknown) => (card: ProcessingCenterCard) => `${card.id}` === `${id}`

export const keptCards = () => storage.get(list) || []
/** The next start shows them until it has an answer, which brings no more than these. */
const keptAtMost = 10
export const keepCards = (cards: ProcessingCenterCard[]) => storage.set(list, cards.slice(0, keptAtMost))

export function openCard(card: ProcessingCenterCard) {
  storage.set(opened, card)
  navigateTo('/pages/tabBar/message/detail')
}

/** The card that was tapped, or another one of the list. */
export function openedCard(id?: unknown) {
  const card = storage.get(opened)
  return !id || (card && sameId(id)(card)) ? card || undefined : keptCards().find(sameId(id))
}

export function renewCard(card: ProcessingCenterCard) {
  keepCards(keptCards().map((kept) => (sameId(card.id)(kept) ? card : kept)))
  if (openedCard()?.id === card.id) storage.set(opened, card)
}

export const markChanged = () => storage.set(changed, 1)
export const markClosed = () => storage.set(closed, Date.now())

/** Whether the user comes from the page of a card right now, and whether anything has changed there. */
export function takeReturn() {
  const returns = Date.now() - (Number(storage.get(closed)) || 0) < 3000
  const hasChanged = !!storage.get(changed)
  storage.remove(closed)
  storage.remove(changed)
  return { returns, hasChanged }
}
