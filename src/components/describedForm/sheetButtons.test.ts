/*
 * Runs `sheetButtons` through a table of situations and compares the events it offers, in their
 * order, with a string. Each case merges its own `info` over a bare table description, so the keys
 * it gives choose the branch: `listButtons` for an approval's own buttons, `elements` for a plain
 * record, `workflow` with `buActApply` for an applicant. The user is 'me' throughout.
 */
import { expect, it } from 'vitest'
import { moment } from '@/common/util/moment'
import type { ButtonEvent, TableInfo } from '@contract/forms/descriptions'
import { childrenInputAdd, formComponent } from './differences'
import { sheetButtons } from './sheetButtons'

const table = { code: 'T', name: '表' }
/**
 * With a model id and no `listButtons`, a stored record that is read leads to what its applicant
 * may still do.
 */
const workflow = { ...table, fkSpActivitiModelId: 'm', isAllowVoiding: true }
/**
 * The event doubles as id and name, since only the events are compared.
 */
const buttons = (...events: ButtonEvent[]) =>
  events.map((buttonEvent) => ({ id: buttonEvent, buttonEvent, showName: buttonEvent }))
/**
 * The applicant is the user of every case, so the last operator alone decides whether 'revoke' is
 * offered. The ended cases with 'me' here would show 'revoke' if they were taken for one still
 * under way.
 */
const applied = (lastOperationUserId: string) => ({
  applyUserId: 'me',
  lastOperationUserId,
  currNodeUserIds: '',
  currNodeUserName: '',
  currNodeUserPhoto: '',
  nodeName: '',
})
/**
 * Voiding is offered only within the month of `create_time`, so the fixture has to move with the
 * clock.
 */
const now = moment().format('YYYY-MM-DD HH:mm:ss')

type Case = [
  what: string,
  sheet: typeof formComponent,
  info: Partial<TableInfo>,
  view: 'edit' | 'detail',
  record: object,
  offered: string,
]
it.each<Case>([
  [
    'a new record of an approval',
    formComponent,
    { listButtons: buttons('edit', 'save', 'delete', 'pass') },
    'edit',
    {},
    'save pass',
  ],
  [
    'a draft',
    formComponent,
    { listButtons: buttons('edit', 'save', 'delete', 'pass') },
    'edit',
    { id: '1' },
    'save delete pass',
  ],
  [
    'a draft in a drawer',
    childrenInputAdd,
    { listButtons: buttons('edit', 'save', 'delete', 'pass') },
    'edit',
    { id: '1' },
    'save pass',
  ],
  [
    'a record to decide on',
    formComponent,
    { listButtons: buttons('save', 'back', 'agree') },
    'detail',
    { id: '1' },
    'back agree',
  ],
  ['a new plain record', formComponent, { elements: ['btn-delete'] }, 'edit', {}, 'save'],
  ['a plain record in edit', formComponent, { elements: ['btn-delete'] }, 'edit', { id: '1' }, 'delete save'],
  [
    'a plain record as read',
    childrenInputAdd,
    { elements: ['btn-edit', 'btn-delete'] },
    'detail',
    { id: '1' },
    'delete edit',
  ],
  ['a record without rights', childrenInputAdd, { elements: [] }, 'detail', { id: '1' }, ''],
  [
    'an application under way',
    formComponent,
    { tableInfo: workflow, buActApply: applied('me') },
    'detail',
    { id: '1', is_end: 0 },
    'revoke',
  ],
  [
    'one that somebody has looked at',
    formComponent,
    { tableInfo: workflow, buActApply: applied('boss') },
    'detail',
    { id: '1', is_end: 0 },
    '',
  ],
  [
    'one that has passed this month',
    formComponent,
    { tableInfo: workflow, buActApply: applied('boss') },
    'detail',
    { id: '1', is_end: 1, create_time: now },
    'void',
  ],
  [
    'one that passed long ago',
    formComponent,
    { tableInfo: workflow, buActApply: applied('me') },
    'detail',
    { id: '1', is_end: 1, create_time: '2020-01-01 00:00:00' },
    '',
  ],
  [
    'a voided one',
    formComponent,
    { tableInfo: workflow, buActApply: applied('me') },
    'detail',
    { id: '1', is_end: 99, create_time: now },
    '',
  ],
])('%s offers', (_what, sheet, info, view, record, offered) => {
  // `isEdit` is left out, which doesn't count as 'false', so the embedded sheet may still offer
  // 'edit'.
  const found = sheetButtons(
    { tableInfo: table, formFields: [], listFields: [], ...info },
    { view, record: { ...record }, userId: 'me' },
    sheet,
  )
  // Joined with spaces, so the order counts too: 'delete save' isn't 'save delete'. No buttons at
  // all give ''.
  expect(found.map(({ buttonEvent }) => buttonEvent).join(' ')).toBe(offered)
})
