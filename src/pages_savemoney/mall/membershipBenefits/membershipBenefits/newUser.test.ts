/*
 * Checks the limit of 72 hours from both sides, and that unreadable times count as new.
 */
import { expect, it } from 'vitest'
import { isNewUser } from './newUser'

/**
 * The limit falls on 2027-03-03 at 08:00, an hour from either sample.
 */
const now = new Date('2027-03-06T08:00:00').getTime()
it.each([
  ['71 hours ago', '2027-03-03 09:00:00', true],
  ['73 hours ago', '2027-03-03 07:00:00', false],
  ['at an unknown time', undefined, true],
  ['at a time that nobody can read', 'soon', true],
])('a user who has registered %s', (_, createTime, isNew) => expect(isNewUser(createTime, now)).toBe(isNew))
