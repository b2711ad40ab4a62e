/*
 * Checks where the entry wizard opens for a given record and opener's request, from no record at
 * all to a change that waits for staff.
 */
import { expect, test } from 'vitest'
import type { Merchant } from '@contract/merchants'
import { modeOf, steps } from './steps'

/**
 * The state is text here, which modeOf turns into a number before comparing.
 */
const record = (state: number, is_fee_due = 0) => ({ state: `${state}`, is_fee_due }) as Merchant

test.each([
  ['nobody has applied', null, { status: 1 }, { isEdit: false, begin: steps.identity }],
  [
    'the fee is missing, whatever the opener believed',
    record(0, 1),
    { status: 1 },
    { isEdit: false, begin: steps.fee },
  ],
  ['a paid entry waits', record(0), { status: 1 }, { waits: true }],
  [
    'a rejected entry is corrected',
    record(1),
    { status: 0, completeIndex: 1 },
    { begin: steps.information, choosesType: false },
  ],
  [
    'a rejected entry begins anew',
    record(1),
    { status: 1, completeIndex: 0 },
    { isEdit: true, begin: steps.identity, choosesType: true },
  ],
  [
    'a merchant changes the papers',
    record(2),
    { status: 0, completeIndex: 1 },
    { isEdit: true, begin: steps.information, waits: false },
  ],
  ['a change waits', record(3), { status: 0, completeIndex: 1 }, { waits: true }],
])('the wizard opens right when %s', (_case, merchant, opening, mode) => {
  // Only the fields named in a row are compared. The two rejected rows differ by status: 1 starts
  // at identity with the type open, 0 goes on at completeIndex.
  expect(modeOf(merchant, opening)).toMatchObject(mode)
})
