/*
 * Checks which buttons buttonsOf offers for a card; each row names only what differs from a card
 * that offers none.
 */
import { expect, test } from 'vitest'
import type { ProcessingCenterCard } from '@contract/messages'
import { buttonsOf } from './buttons'

const call = { trigger_id: '2121133826692165634' }
/**
 * The hints travel inside the card as JSON text, so they are written that way here.
 */
const phone = (customer_phone: string) => ({ front_end_parameters: JSON.stringify({ customer_phone }) })
const feedback = '/pages_message/feedbackDetails'

// "139-0000 0022" keeps its eleven digits, while "1-2345" leaves five, under the six that are
// needed. A language of null still offers scripts, because the key alone counts.
test.each([
  ['a plain notice', {}, {}],
  ['an open card without a way', { button_name: '知道了' }, { action: true }],
  ['the same once it is done', { button_name: '知道了', complete_status: 1 }, {}],
  ['a done card with a way', { button_name: '去看看', button_path: '/x', complete_status: 1 }, { action: true }],
  ['a report', { button_path: feedback }, { details: true }],
  ['a report to be worked on', { button_name: '去处理', button_path: feedback }, { action: true }],
  ['a call', { ...call, ...phone('139-0000 0022') }, { phone: '13900000022' }],
  ['a call without a number', { ...call, ...phone('1-2345') }, {}],
  ['a number without a call', phone('13900000022'), {}],
  ['scripts and help', { show_help: 1, front_end_parameters: '{"language":null}' }, { help: true, scripts: true }],
  ['hints that are no JSON', { front_end_parameters: 'language' }, {}],
])('%s', (_what, card, offered) => {
  const nothing = { help: false, phone: '', scripts: false, action: false, details: false }
  // The whole object is compared, so a button that appears unasked fails the row too.
  expect(buttonsOf(card as ProcessingCenterCard)).toEqual({ ...nothing, ...offered })
})
