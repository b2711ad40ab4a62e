// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { $http } from '@/common/service/http'
import { $message } from '@/common/service/message'
import { space } from './space'

/**
 * The ages expected below count back from this local noon: 2026-01-12 12:00 lies eight days
 * earlier, which makes one whole week.
 */
const now = new Date(2026, 0, 20, 12)
// Fakes nothing but Date, because the message test waits on a real setTimeout that a faked clock
// would never fire.
beforeEach(() => void vi.useFakeTimers({ now, toFake: ['Date'] }))
afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

/** Answers each path with its result; a path that is not named fails. */
function answer(results: Record<string, unknown>) {
  // Takes off the spies of an earlier call, so a test can swap the answers midway and start with
  // empty call lists. A spy on something else has to be set after this call, as the one on
  // $message is.
  vi.restoreAllMocks()
  const respond = async (url: string, sent: { code?: string } = {}) => {
    // The key is the path, a space and the code sent, which tells the two /application/pageList
    // requests apart. Without a code, trim leaves the bare path.
    const result = results[`${url} ${sent.code ?? ''}`.trim()]
    // Null stands for a server that answers but refuses: it resolves with success false, while a
    // missing key rejects.
    return result === undefined
      ? Promise.reject({ message: '系统繁忙' })
      : { success: result !== null, code: 200, result }
  }
  const get = vi.spyOn($http, 'get').mockImplementation(respond as never)
  const post = vi.spyOn($http, 'post').mockImplementation(respond as never)
  return { get, post }
}

describe('texts', () => {
  it.each([
    [0, '0元'],
    [999, '999元'],
    [1500, '1.5k'],
  ])('an income of %i is %s', (income, text) => {
    space.income = income
    expect(space.doneIncome()).toBe(text)
  })

  it.each([
    ['2026-01-20 11:59:30', '刚刚'],
    ['2026-01-20T11:55:00', '5分钟前'],
    ['2026-01-20 10:00:00', '2个小时前'],
    ['2026-01-17 12:00:00', '3天前'],
    ['2026-01-12 12:00:00', '1周前'],
    ['2025-11-20 12:00:00', '2个月前'],
  ])('%s is %s', (time, text) => expect(space.setRecentMsgTime(time)).toBe(text))

  it('only the month has two digits', () => {
    expect(space.tsToTime(`${new Date(2026, 0, 5, 8, 3, 9).getTime()}`)).toBe('2026-01-5 8:3:9')
    expect(space.tsToTime('gestern')).toBe('')
  })
})

describe('actions', () => {
  it('leave the figures alone when the server refuses, and tell when it fails', async () => {
    space.balance = 5
    answer({ '/vl/buVlPersonalIncomeStatement/queryById': null })
    expect(await space.getProfitData()).toMatchObject({ success: false })
    answer({})
    const tell = vi.spyOn($message, 'error').mockImplementation(() => {})
    await expect(space.getTaskHallList({ pageNo: 1, pageSize: 10 })).rejects.toBeDefined()
    expect([space.balance, tell.mock.calls]).toEqual([5, [['系统繁忙']]])
  })

  it('put help given and taken into one list, the newest first, or change nothing', async () => {
    const page = (...records: object[]) => ({ records })
    const mutual = {
      id: '1',
      create_time: '2026-01-01 08:00:00',
      type_reciprocity_name: '换',
      reciprocity_description: '书',
    }
    // Created a year before the other record, yet expected first: its end_date of 1 February 2026
    // is what it is sorted by.
    const help = {
      id: '2',
      create_time: '2025-01-01 08:00:00',
      end_date: '2026-02-01',
      type_help_name: '搬',
      help_express: '家',
    }
    answer({ '/application/pageList HHXX': page(mutual), '/application/pageList HZXX': page(help) })
    await space.getMyHelpEach()
    const shown = space.myHelpEach.map(({ id, typeName, title, des }) => [id, typeName, title, des])
    expect(shown).toEqual([
      ['2', '互助', '搬', '家'],
      ['1', '互惠', '换', '书'],
    ])
    // One refused list is enough to reject the whole call, and the two items from before must
    // stay.
    answer({ '/application/pageList HHXX': page(mutual), '/application/pageList HZXX': null })
    await expect(space.getMyHelpEach()).rejects.toEqual([])
    expect(space.myHelpEach).toHaveLength(2)
  })

  it('mark what is unread as read, and count anew only when all is marked', async () => {
    const list = {
      records: [
        { id: '1', title: 'a', isHaveRead: 1 },
        { id: '2', title: 'b' },
        { id: '3', title: 'c' },
      ],
    }
    const read = '/message/sysSms/isHaveRead'
    const messages = {
      '/message/sysSms/pageList vlmrz': list,
      '/message/sysSms/template': [{ title: 'Velmora', badge: 4 }],
    }
    const { post } = answer({ ...messages, [read]: {} })
    await space.getSpaceMessage({ pageNo: 1, pageSize: 10 })
    // The badge is fetched after getSpaceMessage has already returned, so it has to be waited for.
    await vi.waitFor(() => expect(space.msgBadge).toBe(4))
    expect(post.mock.calls.map(([, sent]) => sent)).toEqual(['2', '3'].map((id) => ({ id, is_have_read: 1 })))
    // Now the path that marks messages as read is not named, so each marking rejects.
    const { get } = answer(messages)
    await space.getSpaceMessage({ pageNo: 1, pageSize: 10 })
    // Lets the pending promise callbacks run first; otherwise the check could pass merely because
    // nothing had happened yet.
    await new Promise((resolve) => setTimeout(resolve))
    expect(get).not.toHaveBeenCalledWith('/message/sysSms/template')
  })
})
