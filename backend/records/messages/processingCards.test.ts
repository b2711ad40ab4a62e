/*
 * Follows processing cards through the backend's endpoints: how they come up, in what order they
 * are listed and what ends them. Every test starts a backend of its own, because many move its
 * clock forward. Cards come from the backend's own data, from notifyUser, or from the variable
 * standing, which a function registered once below hands over when newcomer is looked at. Tests
 * that make cards themselves give them a common word in task_content and list by it, which keeps
 * other cards out.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Sent } from '../../../contract/envelope'
import { messageKinds } from '../../../contract/messages'
import { reviewLists, reviewRequests } from '../../../contract/tasks/reviews'
import type { TaskStage } from '../../../contract/tasks/tasks'
import { before } from '../../core/clock'
import { after } from '../../core/clock'
import { people, startBackend } from '../../testing'
import { notifyUser, type Notice } from './notifications'
import { standingCard, type StandingCard } from './processingCards'

const { merchant, newcomer, partner, talent } = people
let backend: Awaited<ReturnType<typeof startBackend>>
beforeEach(async () => void (backend = await startBackend()))
afterEach(() => {
  // The function registered with standingCard outlives the backend of a test, so a card left here
  // would turn up in the next one.
  standing = undefined
  return backend.stop()
})

type Person = typeof talent
const list = async (who: Person, wish: Partial<Sent<'GET /task_processing_center/page_list'>> = {}) =>
  (await backend.call(who, 'GET /task_processing_center/page_list', { pageNo: 1, pageSize: 50, ...wish })).result
const pending = async (who: Person) =>
  (await backend.call(who, 'GET /task_processing_center/query_pending_quantity')).result
const finish = async (who: Person, ids: string[]) =>
  (await backend.call(who, 'POST /task_processing_center/updateById', { ids })).result
const find = async (who: Person, title: string) => (await list(who)).records.find((card) => card.title.includes(title))!

test('a newcomer finds the first cards once, whatever is asked first', async () => {
  const before = await pending(newcomer)
  await backend.call(newcomer, 'POST /user/create_task')
  const { records } = await list(newcomer, { beginner: 1 })
  expect(records[0]!.title).toBe('欢迎加入Tarvo合伙')
  expect(records).toHaveLength(4)
  expect(await pending(newcomer)).toBe(before)

  // From the next day on, one card stands for all that are left.
  await backend.operate('POST clock', { advance: '1d' })
  const later = (await list(newcomer)).records.filter((card) => !card.complete_status)
  // The profile card would match the pattern too, so a single title means that it no longer stands
  // open by itself.
  expect(later.map(({ title }) => title).filter((title) => /新手|资料|认证/.test(title))).toEqual(['新手任务还差4步'])
  expect(await pending(newcomer)).toBe(later.length)
  expect((await list(newcomer, { beginner: 1 })).records).toHaveLength(4)
})

test('a card is done when its owner says so, or when its thing is found done', async () => {
  const [welcome, profile] = [await find(newcomer, '欢迎加入'), await find(newcomer, '完善个人资料')]
  const before = await pending(newcomer)
  expect(await finish(talent, [welcome.id, profile.id])).toEqual([])
  // Of the three ids only the welcome card's comes back: the profile card waits until the profile
  // is filled in, and an unknown id is passed over without an error.
  expect(await finish(newcomer, [welcome.id, profile.id, 'unknown'])).toEqual([welcome.id])
  expect(await pending(newcomer)).toBe(before - 1)

  // Not every phone tells where it is.
  const me = { id: newcomer.staffId, gender: '2', staff_age: '26' }
  await backend.call(newcomer, 'POST /user/edit/info', me)
  expect(await pending(newcomer)).toBe(before - 2)
  // A card that is already done is answered with its id again, so both come back. Their order
  // isn't relied on, hence the sorting.
  expect((await finish(newcomer, [welcome.id, profile.id])).sort()).toEqual([welcome.id, profile.id].sort())
  // What is done isn't asked for any more.
  const { button_path } = profile
  expect(await find(newcomer, '完善个人资料')).toMatchObject({ button_name: '查看', button_path })
})

test('a card about applications leads to all tasks with some, then to the last one, until nobody waits', async () => {
  const { id } = await find(merchant, '等您审核')
  const led = new Set<string>()
  for (;;) {
    const card = (await list(merchant)).records.find((card) => card.id === id)!
    if (card.complete_status) break
    expect(await finish(merchant, [id])).toEqual([])
    const road = new URLSearchParams(card.button_path.split('?')[1])
    const wish = { pageNo: 1, pageSize: 10, status: Number(road.get('stage')) as TaskStage }
    // While several tasks have applicants the road carries a stage, and the first task of that
    // list is taken. With one left it carries the task's id instead; the stage read above is then
    // 0 and not used.
    const tasks = road.has('stage') && (await backend.call(merchant, 'GET /merchant/tasks/findMerchantTaskList', wish))
    const taskId = tasks ? tasks.result.records[0]!.id : road.get('id')!
    // The same task twice would mean that rejecting its applicants left it waiting. This also
    // keeps the loop from running for ever.
    expect(led).not.toContain(taskId)
    led.add(taskId)
    // One page of ten has to hold everybody who waits for a task, or the card would lead to it
    // again.
    const waiting = { taskId, statusType: reviewLists.applications, pageNo: 1, pageSize: 10 }
    const { records } = (await backend.call(merchant, 'GET /merchant/tasks/findTaskFeedBackInfo', waiting)).result
    for (const take of records) {
      const decision = { taskId, feedbackId: take.id, status: reviewRequests.reject, status_description: '名额已满' }
      await backend.call(merchant, 'GET /merchant/tasks/changeTaskFeedBackStatus', decision)
    }
  }
  expect(led.size).toBeGreaterThan(1)
  expect(await finish(merchant, [id])).toEqual([id])
})

test('the card about finished work names as many tasks as the list to which it leads', async () => {
  const { task_content, button_path } = await find(merchant, '等待结算')
  const status = Number(new URLSearchParams(button_path.split('?')[1]).get('stage')) as TaskStage
  const tasks = await backend.call(merchant, 'GET /merchant/tasks/findMerchantTaskList', {
    pageNo: 1,
    pageSize: 10,
    status,
  })
  expect(task_content).toContain(`等${tasks.result.total}项工作`)
})

let standing: StandingCard | StandingCard[] | undefined
// The variable is read at each look, so a test changes the cards by assigning to it. Other people
// get false, and newcomer undefined until something is assigned, which makes no card.
standingCard('test', ({ id }) => id === newcomer.id && standing)

test('what ends soon stands above what came later', async () => {
  const card = { task_content: 'ends' }
  standing = [
    { ...card, about: 'soon', title: 'soon', task_end_time: after('1d') },
    { ...card, about: 'open', title: 'open' },
    { ...card, about: 'late', title: 'late', task_end_time: after('20d') },
  ]
  const { records } = await list(newcomer, { task_content: 'ends' })
  // One day left puts a card at the top; twenty days don't even lift it above a card without an
  // end.
  expect(records.map(({ title }) => title)).toEqual(['soon', 'open', 'late'])
})

test('a standing card stays as long as its reason, with the newest text, and once put away doesn’t come back', async () => {
  const mine = async () => {
    const { records } = await list(newcomer, { task_content: 'standing' })
    return records.map(({ title, complete_status }) => `${title} ${complete_status}`)
  }
  const card = { task_content: 'standing', title: 'first' }
  expect(await mine()).toEqual([])
  standing = card
  // Nobody is looked at anew all the time.
  expect(await mine()).toEqual([])
  await backend.operate('POST clock', { advance: '1m' })
  expect(await mine()).toEqual(['first 0'])
  standing = { ...card, title: 'second' }
  // The clock wasn't advanced since "first" was listed: a card that stands takes its new text at
  // the next list, though a new one had to wait a minute. It is still one card, not two.
  expect(await mine()).toEqual(['second 0'])
  // As many as before, and somebody new among them.
  const latest = before('1h')
  standing = { ...card, title: 'second', latest }
  expect(await find(newcomer, 'second')).toMatchObject({ task_start_time: latest })
  standing = undefined
  expect(await mine()).toEqual(['second 1'])

  standing = { ...card, about: 'offer', title: 'offer', result_verification_method: '1' }
  await backend.operate('POST clock', { advance: '1m' })
  // The owner puts it away while its reason still stands. The further minute below makes the
  // backend look again, or the check would prove nothing.
  await finish(newcomer, [(await find(newcomer, 'offer')).id])
  await backend.operate('POST clock', { advance: '1m' })
  // It is still the same reason.
  expect(await mine()).toEqual(['offer 1', 'second 1'])
})

test('what is to be done stands above news, and offers below both, however new they are', async () => {
  const card = (title: string, more = {}) => ({ task_content: 'standing', title, about: title, ...more })
  standing = [card('duty')]
  // Listing makes the backend look, so this card starts now and each later one a day after the one
  // before.
  await list(newcomer)
  for (const next of [card('news', { result_verification_method: '1' }), card('offer', { can_wait: 1 })]) {
    await backend.operate('POST clock', { advance: '1d' })
    standing.push(next)
    await list(newcomer)
  }
  const titles = async () => (await list(newcomer, { task_content: 'standing' })).records.map(({ title }) => title)
  expect(await titles()).toEqual(['duty', 'news', 'offer'])
  // An end that has passed is no hurry any more.
  standing = [card('over', { task_end_time: after('1d') }), card('soon', { task_end_time: after('2d') })]
  await backend.operate('POST clock', { advance: '25h' })
  // After 25 hours "over" ended an hour ago and "soon" has 23 hours left. The slice leaves out the
  // earlier cards, whose reasons are gone.
  expect((await titles()).slice(0, 2)).toEqual(['soon', 'over'])
  // Among what is done, offers are like all the rest.
  standing = [card('offer', { can_wait: 1 })]
  await titles()
  await backend.operate('POST clock', { advance: '1h' })
  standing = [card('last')]
  await titles()
  await backend.operate('POST clock', { advance: '1h' })
  standing = undefined
  // "last" both came and was done after "offer".
  expect((await titles())[0]).toBe('last')
})

test('news is over once it was read among cards or notifications, or nobody has looked for long', async () => {
  const tell = (title: string, about = '', door?: Notice['door']) =>
    notifyUser(newcomer.id, {
      kind: messageKinds.user,
      title,
      content: 'news',
      door,
      card: { kind: 'news', about },
    })
  const mine = async () => {
    const { records } = await list(newcomer, { task_content: 'news' })
    return Object.fromEntries(records.map(({ title, complete_status }) => [title, complete_status]))
  }
  const sent = { page: 1, page_size: 10, sms_code: messageKinds.user, receiver: '' }
  const unread = async () =>
    (await backend.call(newcomer, 'POST /sms/type', sent)).result.records.filter((notice) => !notice.is_have_read)

  // These two share one about, so "newest" takes the place of "before", whose card is then done.
  // The next three have their own and leave each other alone.
  for (const title of ['before', 'newest']) tell(title)
  for (const title of ['opened', 'read', 'missed']) tell(title, title)
  await finish(newcomer, [(await find(newcomer, 'opened')).id])
  const { id } = (await unread()).find(({ title }) => title === 'read')!
  await backend.call(newcomer, 'POST /sms/read', { id, receiver: '' })
  expect(await mine()).toEqual({ before: 1, newest: 0, opened: 1, read: 1, missed: 0 })
  // Opening a card has read its notification, but being replaced hasn't: "before" is done as a
  // card and still unread here.
  expect((await unread()).map(({ title }) => title)).toEqual(['missed', 'newest', 'before'])
  tell('leads on', 'leads on', ['去看看', 'mineIndex'])
  await backend.operate('POST clock', { advance: '8d' })
  // Eight days are enough to end news without a button. A card that leads somewhere is still open
  // then, and found done after 31 days.
  expect(await mine()).toMatchObject({ newest: 1, missed: 1, 'leads on': 0 })
  expect(await unread()).toHaveLength(4)
  await backend.operate('POST clock', { advance: '23d' })
  expect(await mine()).toMatchObject({ 'leads on': 1 })
  const old = await find(newcomer, 'leads on')
  // It counts as done from when the news came, not from the day on which it was found too old.
  expect(old.completion_time).toBe(old.task_start_time)
})

test('what is done after its time counts as done, but not in time', async () => {
  const statistics = async () =>
    (await backend.call(talent, 'GET /task_processing_center/query_task_center_statistics')).result
  await backend.operate('POST clock', { now: '2027-03-15 12:00:00' })
  await backend.operate('POST reset')
  const [inTime, late] = [await find(talent, '种草视频'), await find(talent, '达人礼包')]
  const first = await statistics()
  await finish(talent, [inTime.id])
  await backend.operate('POST clock', { advance: '19h' })
  await finish(talent, [(await find(talent, '提现已到账')).id])
  expect((await find(talent, '达人礼包')).task_state).toBe(2)
  await finish(talent, [late.id])
  expect((await find(talent, '达人礼包')).task_state).toBe(3)
  const done = first.completion_count
  // Three cards are done, two of them in time: with five done before, that gives 7 of 8, or 88
  // percent. One card more is counted than at first, so pending falls by two and not three.
  expect(await statistics()).toEqual({
    all_count: first.all_count + 1,
    completion_count: done + 3,
    pengding_count: first.pengding_count - 2,
    completion_rate: Math.round(((done + 2) / (done + 3)) * 100),
  })
})

test('the list has the open cards first, and is narrowed by kind and by word', async () => {
  const { records, total, friend_count, other_count } = await list(partner)
  const states = records.map((card) => card.complete_status)
  expect(states).toEqual([...states].sort())
  expect(friend_count + other_count).toBe(await pending(partner))

  const customers = (await list(partner, { type: 1 })).records
  // friend_count has open cards only; the one more is a customer's card that is already done.
  expect(customers.map((card) => card.task_object)).toEqual(Array(friend_count + 1).fill('2'))
  expect((await list(partner, { type: 2 })).total).toBe(total - customers.length)
  // Percent sign and underscore are wildcards in SQL's LIKE. Here they must count as plain
  // characters, or both words would find cards.
  const words = { 张丽: 1, 益生菌: 1, '%%': 0, __: 0 }
  for (const [word, found] of Object.entries(words)) {
    expect([word, (await list(partner, { task_content: word })).total]).toEqual([word, found])
  }
})
