/*
 * Checks what users see and change about themselves: media accounts, photo, figures, finished
 * work, requests for help and resumes. Everything runs on one started backend, mostly through the
 * same calls the app makes, with operator commands standing for events from outside. The tests
 * share the newcomer and the backend's clock, so bindings and purchases made early are still there
 * later.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { encipher } from '../../../contract/cipher'
import { mediaPlatforms as platforms, type MediaPlatform } from '../../../contract/people/media'
import { taskTypes } from '../../../contract/tasks/tasks'
import { db } from '../../core/database'
import { people, startBackend } from '../../testing'
import { encryptionString } from '../system/settings'

const { nameless, newcomer, talent } = people

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => {
  backend = await startBackend()
})
afterAll(() => backend.stop())

/**
 * Plays both halves of a WeChat binding. First the provider's notice confirms the id and name for
 * the test phone, then the app asks to bind that id. The notice must come first, since binding
 * uses up the confirmation and takes the name from it.
 */
async function bindWeChat(id: string, name: string) {
  const told = { identification_code: 'test-phone', provider: 'weixin', id, name }
  await fetch(`${backend.url}/notify/signIn`, { method: 'POST', body: JSON.stringify(told) })
  // The endpoint deciphers both values with the same key, and the field name tells it that a
  // WeChat account is meant.
  const [thirdPartyCode, thirdFieldName] = [id, 'third_party_code'].map((text) => encipher(text, encryptionString)) as [
    string,
    string,
  ]
  return backend.call(newcomer, 'GET /sys/user/saveThirdPartyCode', { thirdPartyCode, thirdFieldName })
}

test('WeChat names a user once it has said who they are, and is a media account from then on', async () => {
  const names = {
    id: newcomer.staffId,
    code: 'STAFF' as const,
    wechat_account_name: '小满同学',
    name: '小满同学',
    is_pushed_zor: '0' as const,
  }
  // Sends a name of somebody else each time, so the checks below can tell whether the typed name
  // was used.
  const bind = (platform: MediaPlatform, more = {}) =>
    backend.call(newcomer, 'POST /mine/media/binding', { platform, platform_nickname: '别人的名字', ...more })
  // The same request fails here and succeeds after the binding, so nothing but the binding makes
  // the difference.
  expect((await backend.call(newcomer, 'POST /user/update_user_info', names)).success).toBe(false)
  expect(await bind(platforms.wechat)).toMatchObject({ code: 400, message: '请先完成微信授权。' })
  expect((await bindWeChat('union-1', '小满同学')).success).toBe(true)
  expect((await backend.call(newcomer, 'POST /user/update_user_info', names)).success).toBe(true)

  // The calls run one after the other: the first binds, the second finds the account and is
  // refused.
  expect([await bind(platforms.wechat), await bind(platforms.wechat)]).toMatchObject([{ code: 200 }, { code: 400 }])
  // A name alone is not enough for a video account; the number is missing.
  expect((await bind(platforms.channels)).message).toBe('请填写信息后再绑定')
  // This platform is refused even with complete details, because users cannot bind it themselves.
  // The operator does it in the next step.
  expect((await bind(platforms.douyin, { platform_number: 'me' })).code).toBe(400)
  await backend.operate(`POST media/${newcomer.phone}`, { platform: platforms.douyin, name: '小满', fans: 1200 })
  const { result } = await backend.call(newcomer, 'GET /mine/find/media')
  const bound = result
    .filter(({ band_flag }) => band_flag)
    .map(({ platform, platform_nickname }) => [platform, platform_nickname])
  // WeChat shows the name from the provider's notice and not the typed one. The list follows the
  // order of the platforms, not that in which they were bound.
  expect(bound).toEqual([
    [platforms.douyin, '小满'],
    [platforms.wechat, '小满同学'],
  ])
  // The 1200 are the fans entered above; the WeChat account adds nothing yet, without friends or
  // customers.
  expect((await backend.call(newcomer, 'GET /user/tasks/findUserInfluence')).result?.sum_influence_num).toBe(1200)
})

test('a face lies in the app’s own storage, or its owner would see who looks', async () => {
  // Two endpoints can change the photo, and each must keep the same rule.
  const doors = [
    (photo: string) => backend.call(newcomer, 'POST /user/edit/info', { id: newcomer.staffId, photo }),
    (photo: string) =>
      backend.call(newcomer, 'POST /application/edit', { code: 'STAFF', id: newcomer.staffId, photo, hobby: '跑步' }),
  ]
  const former = 'https://elsewhere.example/former.png'
  // Written straight to the database, since the endpoints would refuse an outside address that is
  // new to them.
  db.update('staff', newcomer.staffId, { photo: former })
  for (const change of doors) {
    // Sending back the photo one already has is accepted, so a form with an old outside photo can
    // still be saved. Another outside address is refused, which leaves the former one in place for
    // the second endpoint.
    expect((await change(former)).success).toBe(true)
    expect((await change('https://elsewhere.example/a.png')).message).toContain('重新上传')
  }
  for (const change of doors) expect((await change('/files/upFiles/a.png')).success).toBe(true)
})

test('whom somebody reaches, and what they buy and save, follows from what happens', async () => {
  // Gives friends, customers, orders and savings, in this order. The first two come from the
  // WeChat account bound in the first test.
  const figures = async () => {
    const { result } = await backend.call(newcomer, 'GET /mine/find/media')
    const { number_friends, buyer_num } = result.find(({ platform }) => platform === platforms.wechat)!
    const { total_order_number, cumulativeSavings } = (await backend.call(newcomer, 'POST /mine/user/info')).result
    return [number_friends, buyer_num, total_order_number, cumulativeSavings]
  }
  expect(await figures()).toEqual([0, 0, 0, '0.00'])
  const { invitation_code: invitationCode } = (await backend.call(newcomer, 'GET /user/getStaff')).result
  await backend.call(nameless, 'GET /user/bindInvitationCode', { invitationCode })
  // The invited person counts as a friend at once, without having bought anything.
  expect(await figures()).toEqual([1, 0, 0, '0.00'])

  // Here the newcomer is the customer, so their own orders and savings must grow. An operator
  // command that fails answers with an error property, hence this check.
  const purchase = { customer: newcomer.phone, goods: '赣南脐橙 5斤装', count: 1, amount: '1.00' }
  expect(await backend.operate('POST shop/XC1/paid', purchase)).not.toHaveProperty('error')
  // Friends and customers are skipped here, and the savings are tested for being above zero
  // instead of for an amount that depends on the shop's prices.
  const [, , orders, saved] = await figures()
  expect([orders, Number(saved) > 0]).toEqual([1, true])
  await backend.operate('POST shop/XC1/refunded', {})
  // The refund takes back the order and the savings, while the friend remains.
  expect(await figures()).toEqual([1, 0, 0, '0.00'])
})

test('a talent reads what they have done, and what was said about one kind of it', async () => {
  const { result } = await backend.call(talent, 'POST /mine/user/info')
  expect(result).toMatchObject({ realname: talent.realname, register_day: 200 })
  // The total must agree with the kinds of work listed beneath it.
  expect(result.count).toBe(result.task_list.reduce((sum, { number }) => sum + number, 0))
  const about = (task_type: number) =>
    backend.call(talent, 'POST /mine/complete/task/info', { page: 1, page_size: 15, task_type })
  const [kind] = result.task_list
  // The first kind comes from the talent's own list and so has finished work; the announcements
  // serve as a kind without any.
  const [known, unknown] = [(await about(kind!.task_type)).result, (await about(taskTypes.announcement)).result]
  expect(known).toMatchObject({
    total_task_number: kind!.number,
    task_list: [{ merchant_name: '周成的小店', medalList: [{}] }],
  })
  // A kind without work gives empty lists and zero instead of a refusal.
  expect(unknown).toEqual({ evaluate_list: [], total_task_number: 0, task_list: [] })
})

test('help that is asked for again begins anew', async () => {
  const asked = { code: 'HZXX', type_help: '1', age: '72', help_express: '陪同看病', contact_number: newcomer.phone }
  const ask = (more = {}) => backend.call(newcomer, 'POST /application/add', { ...asked, ...more })
  // An age in words is refused, and the valid request that follows becomes the first one.
  expect((await ask({ age: '一岁' })).message).toBe('请输入被帮助人的年龄。')
  const first = (await ask()).result
  await backend.operate(`POST help/${newcomer.phone}`, { refuse: '不在服务范围' })
  const read = async (id: string) =>
    (await backend.call(newcomer, 'GET /application/queryById', { code: 'HZXQ', id })).result
  expect(await read(first.id)).toMatchObject({ state_name: '未通过', does_it_help: 2, denial_reasom: '不在服务范围' })
  // The request tries to set its own state and to name the talent as its owner. The next line
  // shows that all three values were ignored: it belongs to the caller and starts at 0.
  const again = (await ask({ state: 1, does_it_help: 1, userid: talent.id })).result
  expect(await read(again.id)).toMatchObject({ userid: newcomer.id, state: 0, does_it_help: 0 })
  // Somebody else's request reads as null, as if it did not exist.
  expect((await backend.call(talent, 'GET /application/queryById', { code: 'HZXQ', id: first.id })).result).toBeNull()
  // Keeps the cards about help and drops the others that the newcomer may have open.
  const news = async () => (await backend.openCards(newcomer)).filter((title) => title.includes('求助'))
  expect(await news()).toEqual(['您的求助申请未通过'])
  // Nobody plays the staff.
  await backend.operate('POST clock', { advance: '3d' })
  // After three days the second request has been approved without any operator command. Sorting
  // leaves the order of the cards out of the comparison.
  expect((await news()).toSorted()).toEqual(['您的求助申请已通过', '您的求助申请未通过'])
  expect(await read(again.id)).toMatchObject({ state_name: '已通过' })
})

test('two phones that change one resume keep what the other has changed', async () => {
  const resume_id = (await backend.call(talent, 'GET /resume/findResumeList')).result.records[0]!.id
  const read = async () => (await backend.call(talent, 'GET /resume/findResumeInfoById', { resume_id })).result
  const before = await read()
  // Each update sends one field, as a phone would that knows nothing of the other changes. Had an
  // update written the whole resume, a later one would undo an earlier one.
  for (const changes of [{ nickname: '晓晓' }, { advantages: '会剪辑' }, { personal_skills: [] }]) {
    expect(await backend.call(talent, 'POST /resume/updateResume', { id: resume_id, ...changes })).toMatchObject({
      success: true,
    })
  }
  const update_time = expect.any(String) as string
  // Starts from the resume as it was, so a field that changed by accident fails the test as well.
  // The skills are sent as personal_skills but read as personalSkillsList.
  expect(await read()).toEqual({
    ...before,
    nickname: '晓晓',
    advantages: '会剪辑',
    personalSkillsList: [],
    update_time,
  })
})
