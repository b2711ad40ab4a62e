/*
 * Runs the merchant entry through a real backend, from proving a phone to payment, audit, later
 * changes and the limits on identity numbers. One backend serves the whole run and the tests build
 * on each other, so their order matters: the newcomer approved in the second test is the merchant
 * whose change is audited in the third. The helpers send complete papers with a few fields
 * replaced, and read the record afresh before a decision.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { payTypes } from '../../../contract/money'
import { people, startBackend } from '../../testing'

const { agent, merchant, newcomer, partner, talent } = people

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => {
  backend = await startBackend()
})
afterAll(() => backend.stop())

const code = 'RWSJRZB' as const
/**
 * Complete papers of an individual. Tests spread them and replace single fields, so a refusal can
 * be traced to the field that was replaced.
 */
const papers = {
  entry_type: 0,
  name: '赵小满',
  contact_number: newcomer.phone,
  id_number: '410105199403160012',
  id_number_front_url: '/files/front.jpg',
  id_number_contrary_url: '/files/back.jpg',
  avatar_url: '/files/first.jpg',
}
const save = (more: object = {}, who = newcomer) =>
  backend.call(who, 'POST /task/merchant/info/saveOrUpdate', { ...papers, ...more })
const record = async () => (await backend.call(newcomer, 'POST /task/getMerchantInfoById', { id: newcomer.id })).result!
/**
 * Asks for a code, reads it through the operator's side of the test backend, and hands it in. In
 * the second request the typed code travels in the field smsmode.
 */
const prove = async (phone: string, who = newcomer) => {
  await backend.call(who, 'GET /sys/sms', { mobile: phone, smsmode: 3 })
  const { code: smsmode } = (await backend.operate(`GET sms/${phone}`)) as { code: string }
  return backend.call(who, 'POST /task/public/checkSmscode', { phone, smsmode })
}
/**
 * State '1' rejects and '2' approves. The current version is fetched first, so a decision passes
 * the version check unless `more`, which is spread last, puts an older one in its place.
 */
const decide = async (state: '1' | '2', more: object = {}, who = agent) => {
  const { id, version } = await record()
  return backend.call(who, 'POST /task/merchant/info/audit/check', { code, id, version, state, ...more })
}
/**
 * Gives the order, or the message when it is refused, so one helper serves both outcomes. The
 * amount of 0.01 is there to show that the sender's price is ignored.
 */
const order = async () => {
  const sent = { id: newcomer.id, payType: payTypes.alipay, product_name: '', payment_amount: '0.01' }
  const { result, message } = await backend.call(newcomer, 'POST /task/payForSettledFee', sent)
  return result ?? message
}
const pay = (of: Awaited<ReturnType<typeof order>>) => backend.pay(typeof of === 'string' ? { pay: of } : of)

test('a code lasts as long as the entry that it was typed in, and the next entry needs its own', async () => {
  const phone = '13912340001'
  await prove(phone)
  const { code } = (await backend.operate(`GET sms/${phone}`)) as { code: string }
  // The code has been accepted once already, inside `prove`. An hour later it must be accepted
  // again, while a different text for the same phone is not.
  await backend.operate('POST clock', { advance: '1h' })
  const check = (smsmode: string) =>
    backend.call(newcomer, 'POST /task/public/checkSmscode', { phone, smsmode }).then(({ success }) => success)
  expect([await check(code), await check('later')]).toEqual([true, false])
})

test('an entry is paid once, rejected, corrected and approved', async () => {
  // The papers are complete, so what stops them is the unproven phone.
  expect(await save()).toMatchObject({ code: 400, message: '请先验证联系电话。' })
  expect(
    (await backend.call(newcomer, 'POST /task/public/checkSmscode', { phone: newcomer.phone, smsmode: '1' })).code,
  ).toBe(400)
  expect((await prove(newcomer.phone)).success).toBe(true)
  // The applicant sends more than an applicant may say.
  const cheat = {
    id: merchant.id,
    state: 2,
    is_fee_due: 0,
    payment_time: '2026-01-01',
    merchant_nickname: '官方旗舰店',
  }
  expect((await save(cheat)).success).toBe(true)
  // The forged id, state, fee and payment time leave no trace, and the nickname is taken from the
  // name in the papers.
  expect(await record()).toMatchObject({ id: newcomer.id, state: 0, is_fee_due: 1, merchant_nickname: '赵小满' })

  // Approval is tried while the fee is still due, and the answer names the fee.
  expect((await decide('2')).message).toContain('入驻费用')
  // Both orders are made before either is paid, which is allowed because the fee is still due at
  // that moment. Paying the first clears it, so the second payment is refused and comes back as
  // refunded. A third order is then turned down at once.
  const [first, second] = [await order(), await order()]
  expect(first).toMatchObject({ pay: expect.stringContaining('"100.00"') })
  expect([await pay(first), await pay(second)]).toEqual(['paid', 'refunded'])
  expect(await order()).toContain('已支付过')

  // A reason made of blanks counts as none.
  expect((await decide('1', { remark: '  ' })).success).toBe(false)
  expect((await decide('1', { remark: '头像面模糊' })).success).toBe(true)
  expect(await record()).toMatchObject({ state: 1, remark: '头像面模糊' })
  const [refusal] = await backend.cards(newcomer, '审核未通过')
  // The sentence about the fee appears because this applicant has paid and was never approved.
  expect(refusal!.task_content).toBe('原因：头像面模糊。修改后可以重新提交。已支付的入驻费用不退还，重新提交不再收费。')
  // A rejected entry waits for its applicant, so it can't be approved until it has been sent
  // again.
  expect((await decide('2')).success).toBe(false)
  expect((await save({ id_number_front_url: '/files/sharp.jpg' })).success).toBe(true)
  // Sending it again clears the remark and returns the entry to state 0, but the fee stays paid.
  expect(await record()).toMatchObject({ state: 0, remark: '', is_fee_due: 0 })

  // The correction has raised the version, so an auditor who still holds version 1 is told to look
  // again.
  expect((await decide('2', { version: 1 })).message).toContain('已更新')
  expect((await decide('2', {}, talent)).success).toBe(false)
  expect((await decide('2')).success).toBe(true)
  expect((await backend.call(newcomer, 'GET /user/getStaff')).result.roleName).toContain('商家')
})

test('others see what staff have approved, and nothing private', async () => {
  const seen = async () => (await backend.call(talent, 'POST /task/merchant/info', { id: newcomer.id })).result
  await save({ avatar_url: '/files/second.jpg', name: '赵大满' })
  // State 3 is a change by somebody already approved. Until it is decided, others go on seeing the
  // approved name and picture.
  expect(await record()).toMatchObject({ state: 3, tmp_state: '1' })
  expect(await seen()).toMatchObject({ name: '赵小满', avatar_url: '/files/first.jpg' })
  for (const secret of ['id_number', 'contact_number', 'available_amount', 'id_number_front_url']) {
    expect(await seen()).not.toHaveProperty(secret)
  }
  await decide('1', { remark: '名称不符' })
  await save({ avatar_url: '/files/second.jpg' })
  // After a rejected change the next save leads to state 3 again, not to 0, because the merchant
  // has been approved before.
  expect(await record()).toMatchObject({ state: 3 })
  await decide('2')
  expect(await seen()).toMatchObject({ avatar_url: '/files/second.jpg' })
  expect((await backend.call(talent, 'GET /customer/service/enter/queryById', { id: newcomer.id })).success).toBe(false)
})

test('an auditor reads the papers of those about whom they decide, and not everybody’s', async () => {
  const read = async (id: string) =>
    (await backend.call(agent, 'GET /customer/service/enter/queryById', { id })).success
  // The agent has decided about the newcomer and keeps access to those papers, but has had nothing
  // to do with the other merchant. The list below must draw the same line.
  expect([await read(newcomer.id), await read(merchant.id)]).toEqual([true, false])
  const wish = { pageNo: 1, pageSize: 99, state: '', search: '', customer_service_id: '' } as const
  const { records } = (await backend.call(agent, 'POST /customer/service/enter/list', wish)).result
  const listed = records.map(({ id }) => id)
  expect([listed.includes(newcomer.id), listed.includes(merchant.id)]).toEqual([true, false])
})

test('an identity number belongs to one merchant, whose own counts as free', async () => {
  const check = async (who: typeof talent) =>
    (await backend.call(who, 'GET /task/checkIdCard', { id_number: papers.id_number.toLowerCase(), id: '' })).code
  expect([await check(newcomer), await check(talent)]).toEqual([200, 400])
  // The phone has to be proven first, or the save would stop there and never reach the identity
  // number.
  await prove(talent.phone, talent)
  expect((await save({ contact_number: talent.phone }, talent)).message).toContain('已被其他商家使用')
})

test('only staff who have seen the card let somebody keep an identity number from others', async () => {
  const number = '110101199003077475'
  // This form asks for no proven phone and no fee, so three people can send the same number
  // straight away.
  const apply = async (who: typeof talent, id_number = number) =>
    (await backend.call(who, 'POST /task/merchant/info/add', { ...papers, id_number, code, id: who.id })).success
  const audit = async ({ id }: typeof talent, state: '1' | '2', remark = '') => {
    const { version } = (await backend.call(agent, 'GET /customer/service/enter/queryById', { id, code })).result
    const sent = { code, id, version, state, remark }
    return (await backend.call(agent, 'POST /task/merchant/info/audit/check', sent)).message
  }
  // Neither a merchant's change nor a stranger's entry keeps the owner out.
  expect([await apply(newcomer), await apply(talent), await apply(partner)]).toEqual([true, true, true])
  // The partner's approval ties the number to them. The same number in the other two entries is
  // then refused at the audit, although it was accepted when they were saved.
  await audit(partner, '2')
  expect(await audit(talent, '2')).toContain('已被其他商家使用')
  expect(await audit(newcomer, '2')).toContain('已被其他商家使用')
  for (const who of [talent, newcomer]) await audit(who, '1', '身份证号不符')
  // The talent gets neither number. The newcomer still holds the old one, because the change away
  // from it was never approved, and for the same reason can return to it in the next step.
  expect([await apply(talent), await apply(talent, papers.id_number)]).toEqual([false, false])
  expect(await apply(newcomer, papers.id_number)).toBe(true)
  await audit(newcomer, '2')
})

// Each row spoils one part of otherwise complete papers. The wrong identity number differs from
// the good one in its last digit alone, so its check character can't fit. A company, entry_type 1,
// is asked for its licence first.
test.each([
  [{ id_number_front_url: '' }, '请上传身份证头像面！'],
  // Its owner could change it once staff have seen it, and would see them look.
  [
    { id_number_contrary_url: 'https://elsewhere.example/back.jpg' },
    '有图片或文件不是在这里上传的，请删除后重新上传。',
  ],
  [{ id_number: '410105199403160019' }, '请填写正确的身份证号！'],
  [{ contact_number: '12345' }, '请填写正确的联系电话！'],
  [{ entry_type: 1 }, '请上传营业执照！'],
])('the form without %o is refused', async (more, message) => {
  const sent = { ...papers, ...more, code, id: talent.id }
  expect((await backend.call(talent, 'POST /task/merchant/info/add', sent)).message).toBe(message)
})

test('staff reach a company that has named no phone of its own by the one of its contact', async () => {
  const company = {
    ...papers,
    entry_type: 1,
    id_number: '330106198809120012',
    contact_number: '',
    business_license_url: '/files/licence.jpg',
    company_name: '满满生活用品',
    company_address: '建设路66号',
    unified_social_credit_code: '91410100MA',
    linkman: '李安',
    linkman_phone: '13912340002',
  }
  await backend.call(talent, 'POST /task/merchant/info/add', { ...company, code, id: talent.id })
  const wish = { pageNo: 1, pageSize: 10, state: '0', customer_service_id: '' } as const
  // Both the contact's phone and a part of the company's name must find this one entry, and the
  // list shows the contact's phone where the company left its own empty.
  for (const search of [company.linkman_phone, '满满生活']) {
    const { records } = (await backend.call(agent, 'POST /customer/service/enter/list', { ...wish, search })).result
    expect(records).toMatchObject([{ id: talent.id, contact_number: company.linkman_phone }])
  }
})

test('whoever tries many identity numbers is told nothing more that day', async () => {
  const check = () => backend.call(partner, 'GET /task/checkIdCard', { id_number: '110101199003077475', id: '' })
  // The replies in the loop are ignored; what counts is that the limit is reached by the end of
  // it. The form then gives the same refusal, so both ways of asking share one count.
  for (let tries = 0; tries < 40; tries++) await check()
  const refusal = '今天核对身份证号的次数已用完，请明天再试。'
  expect((await check()).message).toBe(refusal)
  const sent = { ...papers, code, id: partner.id }
  expect((await backend.call(partner, 'POST /task/merchant/info/add', sent)).message).toBe(refusal)
})
