/*
 * Checks which popup a card is worked on in, given its flag, parameters, button and title.
 */
import { expect, test } from 'vitest'
import { popupOf } from './popupOf'

const flag = (pop_flag: string, parameters = '{"customer_id":"1"}') => ({
  button_name: '',
  title: '',
  front_end_parameters: JSON.stringify({ pop_flag }),
  interface_parameter_transmission: parameters,
})

// Unreadable parameters matter to FollowUp alone, which needs a customer_id; the last card carries
// the General flag too, yet its button and title come first.
test.each([
  [flag('Interaction'), 'visit'],
  [flag('Interaction', 'x'), 'visit'],
  [flag('FollowUp'), 'followUp'],
  [flag('FollowUp', 'x'), undefined],
  [flag('Product', ''), 'product'],
  [flag('General'), 'photos'],
  [flag('Other'), undefined],
  [{ ...flag(''), front_end_parameters: 'x' }, undefined],
  [{ ...flag('General'), button_name: '去审核', title: '健康问题审核' }, 'review'],
])('%j is worked on in %s', (card, popup) => {
  expect(popupOf(card)).toBe(popup)
})
