/*
 * Checks how work levels rise and fall, in two ways. The table hands made-up careers straight to
 * `judge` for one fixed night, which needs no stored data. The last test takes a newcomer through
 * the running backend, from a refused application over all three demands to the next night, when
 * the level and the message about it must be there.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { messageKinds } from '../../../contract/messages'
import { mediaPlatforms } from '../../../contract/people/media'
import { levelRules } from '../../../contract/people/memberships'
import { people, startBackend } from '../../testing'
import { playedWork } from '../../testing/playedWork'
import { judge, type Career, type Standing } from './levelRules'
import { bindOutsideAccount, wechat } from './outsideAccounts'
import { confirm } from './confirmations'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

const { publish, saveResume, apply, finished } = playedWork(() => backend)
const { newcomer } = people

/**
 * The moment of judging: what happened up to and including it counts, what came later doesn't.
 */
const night = '2027-06-01 00:00:00'
const on = (day: string) => `${day} 12:00:00`
/**
 * The default day lies after the usual `since` of 1 May and before the night, so these moments
 * count unless a row moves a boundary.
 */
const times = (count: number, day = '2027-05-20') => Array.from({ length: count }, () => on(day))

// Each row changes parts of a standing and a career and names the level expected, or undefined if
// it stays. Ninety days before the night is 3 March 2027, so work from 1 February no longer keeps
// the second level, but having reached it on 1 May does. Three times giving up is more than the
// two allowed; a punishment of 1 April is older than `since` and is passed over.
test.each<[what: string, from: Partial<Standing>, done: Partial<Career>, level: number | undefined]>([
  ['the first work opens the first level', { level: 0 }, { finished: times(1) }, 1],
  [
    'but not before the beginner’s tasks are done',
    { level: 0 },
    { finished: times(9), hasDoneFirstSteps: false },
    undefined,
  ],
  ['one step a night, whatever was done', { level: 0 }, { finished: times(30) }, 1],
  ['work of the day that begins counts tomorrow', { level: 1 }, { finished: times(5, '2027-06-01') }, undefined],
  [
    'work from before a fall counts no more',
    { level: 1, counts_from: on('2027-05-21') },
    { finished: times(9) },
    undefined,
  ],
  ['there is nothing above the third', { level: 3 }, { finished: times(99) }, undefined],
  [
    'three months without finished work',
    { level: 2, since: on('2027-01-01') },
    { finished: times(5, '2027-02-01') },
    1,
  ],
  ['work that is paid and goes on', { level: 2, since: on('2027-01-01') }, { paid: times(1) }, undefined],
  ['somebody new at the level has three months', { level: 2 }, {}, undefined],
  ['a punishment', { level: 2 }, { punished: times(1) }, 1],
  ['one from before they had reached the level', { level: 2 }, { punished: times(1, '2027-04-01') }, undefined],
  ['giving work up twice', { level: 2 }, { givenUp: times(2) }, undefined],
  ['giving work up three times', { level: 2 }, { givenUp: times(3) }, 1],
  ['only the second level is lost', { level: 3 }, { givenUp: times(9), punished: times(9) }, undefined],
])('%s', (_what, from, done, level) => {
  const standing = { level: 0, since: on('2027-05-01'), counts_from: '', ...from }
  // WeChat and the first steps are taken as done, so that the lists decide unless a row says
  // otherwise.
  const nothing = { hasWeChat: true, hasDoneFirstSteps: true, finished: [], paid: [], givenUp: [], punished: [] }
  // `judge` returns nothing when the level stays, hence undefined rather than the old level.
  expect(judge(standing, { ...nothing, ...done }, night)?.level).toBe(level)
})

/**
 * Meets the demand `beginner_tasks`: sends the ids of all beginner cards listed, then fills in the
 * personal details.
 */
async function takeFirstSteps() {
  const wish = { pageNo: 1, pageSize: 30, beginner: 1 } as const
  const { records } = (await backend.call(newcomer, 'GET /task_processing_center/page_list', wish)).result
  await backend.call(newcomer, 'POST /task_processing_center/updateById', { ids: records.map(({ id }) => id) })
  const me = {
    id: newcomer.staffId,
    gender: '2',
    staff_age: '26',
    region: '杭州市',
    real_name: '赵小满',
    identity_number: '410105199403160012',
  }
  await backend.call(newcomer, 'POST /user/edit/info', me)
}

test('a newcomer is let in to better work on the night after all demands are met', async () => {
  const [first, better] = [await publish(), await publish({ task_level: 1, task_title: '老手的工作' })]
  const standing = async () => (await backend.call(newcomer, 'GET /user/getStaff')).result.work_level
  // One number for each demand of level 0, in the order of the rules: first steps, one finished
  // work, WeChat.
  const demands = async () => {
    const sent = { work_level: 0, configuration_type: levelRules.demands }
    return (await backend.call(newcomer, 'GET /user/jobs/config', sent)).result.map((rule) => rule.is_it_completed)
  }
  // Shows that the level is what stands in the way; the same application succeeds at the end.
  expect((await apply(newcomer, better)).message).toBe('您的用户等级不符合该工作的要求。')
  expect(await demands()).toEqual([0, 0, 0])

  await takeFirstSteps()
  await saveResume(newcomer)
  await finished(newcomer, first, '100')
  // The phone and the union id must be the ones that `bindOutsideAccount` is given next.
  confirm('test-phone', 'weixin', 'union-2', '小满')
  bindOutsideAccount(newcomer, 'test-phone', wechat, 'union-2')
  await backend.call(newcomer, 'POST /mine/media/binding', { platform: mediaPlatforms.wechat, platform_nickname: '' })
  // Everything is done and the level is still 0, because levels change at midnight and not when
  // the last demand is met.
  expect([await demands(), await standing()]).toEqual([[1, 1, 1], 0])

  // A full day passes exactly one midnight, whatever the hour of the test.
  await backend.operate('POST clock', { advance: '24h' })
  expect(await standing()).toBe(1)
  expect((await apply(newcomer, better)).success).toBe(true)
  const inbox = { sms_code: messageKinds.user, page: 1, page_size: 5, receiver: '' }
  const { records } = (await backend.call(newcomer, 'POST /sms/type', inbox)).result
  expect(records.map(({ title }) => title)).toContain('等级已提升')
})
