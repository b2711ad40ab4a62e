/*
 * Checks which entries menuFor adds for users with different roles and records, and how badgeText
 * writes a count. Each row gives a Standing and the texts expected between the fixed entries,
 * joined by spaces. The conditional entries need the right role, and those for agents and
 * merchants a fitting record too.
 */
import { roles } from '@contract/people/roles'
import { expect, it } from 'vitest'
import { badgeText, menuFor, type Standing } from './menu'

const { merchant, operations, taskAudit, entryAudit } = roles

it.each<[who: string, Standing, entries: string]>([
  ['an ordinary user', {}, ''],
  ['operations', { roleId: `${entryAudit},${operations}` }, '运营中心'],
  ['an agent on duty', { roleId: taskAudit, agent: { state: 0 } }, '客服中心'],
  ['a frozen agent', { roleId: taskAudit, agent: { state: 1 } }, ''],
  ['an agent not looked up yet', { roleId: taskAudit }, ''],
  ['an agent who audits no tasks', { roleId: entryAudit, agent: { state: 0 } }, '客服中心'],
  ['somebody who was an agent', { roleId: '', agent: { state: 0 } }, ''],
  ['an approved merchant', { roleId: merchant, merchant: { state: '2', tmp_state: '' } }, 'zu商家'],
  ['a merchant whose changes are audited', { roleId: merchant, merchant: { state: 3, tmp_state: '' } }, 'zu商家'],
  ['a merchant let in for now', { roleId: merchant, merchant: { state: '1', tmp_state: '1' } }, 'zu商家'],
  ['a merchant still to be audited', { roleId: merchant, merchant: { state: '0', tmp_state: '' } }, ''],
  ['a record without the role', { merchant: { state: '2', tmp_state: '1' } }, ''],
  [
    'everything at once',
    { roleId: [merchant, operations, taskAudit].join(), agent: { state: 0 }, merchant: { state: 2, tmp_state: '' } },
    '运营中心 客服中心 zu商家',
  ],
])('adds to the menu of %s', (_, who, added) => {
  // Everybody has the first five entries and the last one, so they are checked apart from what the
  // rows expect.
  const texts = menuFor(who).map(({ text }) => text)
  expect([...texts.slice(0, 5), texts.at(-1)].join(' ')).toBe(
    '发布动态 上传照片 Tarvo学堂 我的部门 我加入的部门 帮助与反馈',
  )
  // Whatever lies between the fixed entries was added for this user. The order counts as well,
  // because the texts are joined in menu order.
  expect(texts.slice(5, -1).join(' ')).toBe(added)
})

// Above 99 the number is cut to "99+". Zero, negative counts and undefined, which becomes NaN,
// fail both comparisons and give no badge.
it.each([
  [1, '1'],
  [99, '99'],
  [100, '99+'],
  ['7', '7'],
  [0, ''],
  [-3, ''],
  [undefined, ''],
])('marks %s waiting with "%s"', (count, text) => expect(badgeText(count)).toBe(text))
