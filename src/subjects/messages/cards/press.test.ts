/*
 * Presses message cards through pressCard while the device, the overlays, page opening and the
 * server calls are mocked. The cases override fields of one default card and mostly compare three
 * things: whether the press reports the card as dealt with, whether a post went out, and which ids
 * are queued in storage. Storage is not mocked here, so it is emptied before each test along with
 * the recorded calls.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { isAppInstalled, leaveTo, openUrl, systemInfo } from '@/platform/device'
import { showModal } from '@/platform/overlay'
import { navigateTo, switchTab } from '@/platform/pageStack'
import { storage } from '@/platform/storage'
import type { ProcessingCenterCard } from '@contract/messages'
import { $http } from '@/services'
import { pressCard } from './press'

vi.mock('@/platform/device')
vi.mock('@/platform/overlay')
// Only an address that begins with /gone fails to open, and only mineIndex can be switched to.
// That covers both a page that is lacking and the fallback from switchTab to navigateTo.
vi.mock('@/platform/pageStack', async (original) => ({
  ...(await original<object>()),
  navigateTo: vi.fn((address: string) => !address.startsWith('/gone')),
  switchTab: vi.fn((address: string) => address === '/pages/tabBar/mineIndex'),
}))
vi.mock('@/services', async (original) => ({
  ...(await original<object>()),
  $http: { get: vi.fn(), post: vi.fn(), request: vi.fn() },
}))

const queue = 'IS_OK_MSG_ID'
const work = vi.fn()
const trigger = { trigger_interface_button: '/x', trigger_interface_parameters_button: '{"a":1}' }
/**
 * With method 1 and no button type the app itself finishes the card, so by default a successful
 * press ends in confirmCards.
 */
const card = (fields: object) =>
  ({ id: '7', button_path: '/page', result_verification_method: '1', ...fields }) as ProcessingCenterCard

beforeEach(() => {
  vi.clearAllMocks()
  storage.clear()
  vi.mocked($http.get).mockResolvedValue({ code: 200, result: 0 } as never)
  vi.mocked($http.post).mockResolvedValue({ code: 200, result: ['7'] } as never)
  vi.mocked($http.request).mockResolvedValue({ success: true })
  vi.mocked(showModal).mockResolvedValue({ confirm: true })
})

/** What the press has told the server, and whether the card is dealt with. */
async function press(fields: object) {
  const dealt = await pressCard(card(fields), work)
  return { dealt, finished: vi.mocked($http.post).mock.calls.length > 0, queued: storage.get(queue) ?? [] }
}
const done = { dealt: true, finished: true, queued: [] }
const still = { dealt: false, finished: false, queued: [] }

test.each([
  ['that is done by a press', {}, done],
  ['that a popup will finish', { button_type: '3' }, { ...done, finished: false }],
  [
    'that the server will find done',
    { result_verification_method: '2' },
    { dealt: true, finished: false, queued: ['7'] },
  ],
  ['whose page this version lacks', { button_path: '/gone' }, still],
  ['that is worked on in a popup', { button_path: '/pages/tabBar/message/index' }, still],
  ['whose press the server accepts', trigger, done],
  ['whose parameters are spoilt', { ...trigger, trigger_interface_parameters_button: 'a=1' }, still],
])('a card %s', async (_what, fields, outcome) => {
  expect(await press(fields)).toEqual(outcome)
})

test('a press that the server refuses or does not hear leaves the card open', async () => {
  // The first press is refused, the second gets no answer. Both open the page, yet report comes
  // out false and finish is not reached.
  vi.mocked($http.request).mockResolvedValueOnce({ success: false }).mockRejectedValueOnce(undefined)
  expect([await press(trigger), await press(trigger)]).toEqual([still, still])
  expect($http.request).toHaveBeenCalledWith({ url: '/x', method: 'POST', data: { a: 1, id: '7' } })
})

test('only a path of our own servers hears of a press', async () => {
  for (const trigger_interface_button of [
    'https://evil.example/x',
    '//evil.example/x',
    '/\\evil.example',
    '/x?to=https://evil.example',
  ]) {
    // The first three fail the pattern of one slash not followed by another slash or a backslash;
    // the last passes it but contains ://.
    expect(await press({ ...trigger, trigger_interface_button })).toEqual(still)
  }
  expect($http.request).not.toHaveBeenCalled()
})

test('a card with a popup is worked on there, once it is known and accepted', async () => {
  const popup = {
    ...trigger,
    button_path: '/pages/tabBar/message/index',
    front_end_parameters: '{"pop_flag":"General"}',
  }
  expect(await press(popup)).toEqual(still)
  vi.mocked($http.request).mockResolvedValueOnce({ success: false })
  expect(await press(popup)).toEqual(still)
  expect(await press({ ...popup, front_end_parameters: '{"pop_flag":"New"}' })).toEqual(still)
  expect(await press({ button_name: '去审核', title: '健康问题审核' })).toEqual(still)
  // One call comes from the accepted popup and one from the health review, which goes to work
  // before anything is asked or reported. The refused press and the unknown pop_flag add none.
  expect(work).toHaveBeenCalledTimes(2)
})

test('a card that waits for the server tells it of no press', async () => {
  // The stored 7 is a number and the card's id a string. They have to match, both to skip the
  // report and to keep the id from being queued twice.
  storage.set(queue, [7])
  await press({ ...trigger, result_verification_method: '2' })
  expect($http.request).not.toHaveBeenCalled()
  expect(storage.get(queue)).toEqual([7])
})

test('a card that leads to another app stays open for whoever turns back on the way', async () => {
  vi.mocked(systemInfo).mockReturnValue({ platform: 'android', brand: '' } as never)
  vi.mocked(isAppInstalled).mockReturnValue(true)
  for (const button_path of ['{"androidScheme":"shop://"}', 'shop://goods']) {
    vi.mocked(leaveTo).mockResolvedValueOnce(false).mockResolvedValueOnce(true)
    expect(await press({ button_path })).toEqual(still)
    expect(await press({ button_path })).toEqual(done)
    // Any recorded post counts as finished, so without this the next path's first press would look
    // finished too.
    vi.mocked($http.post).mockClear()
  }
})

test('what has to be confirmed waits for a yes', async () => {
  vi.mocked(showModal).mockResolvedValueOnce({ confirm: false })
  expect(await press({ button_name: '确认' })).toEqual(still)
  expect(navigateTo).not.toHaveBeenCalled()
  expect(await press({ button_name: '确认' })).toEqual(done)
})

test('tabs are switched to, and pages that only look like one are opened on top', async () => {
  await press({ title: '确认指标', button_path: '/pages/tabBar/mineIndex' })
  expect([storage.get('is_confirm_index'), vi.mocked(navigateTo).mock.calls]).toEqual([true, []])
  // The path matches a tab, but the mocked switchTab answers false, so the press falls through to
  // navigateTo with the address unchanged, without an added _id.
  await press({ button_path: '/pages/tabBar/bossIndex' })
  expect(switchTab).toHaveBeenCalledTimes(2)
  expect(navigateTo).toHaveBeenCalledWith('/pages/tabBar/bossIndex')
  expect(openUrl).not.toHaveBeenCalled()
})
