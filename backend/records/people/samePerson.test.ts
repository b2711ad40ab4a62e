/*
 * Checks when two accounts count as one person, and what then passes between them: bans, fines,
 * the month's tax, and the cases that staff must leave to colleagues. Accounts arrive with a phone
 * number, prove an identity number, bind outside accounts, apply as merchants, close and arrive
 * again; what counts as evidence depends on which of these steps happened, and in what order. Each
 * test gets a fresh backend, so numbers and papers can be reused between tests. Endpoints are
 * called where the rule lies in them, and core functions where a state has to be set up directly.
 */
import { afterAll, beforeEach, expect, test } from 'vitest'
import * as decisions from '../../../contract/disputes/results'
import { numberTaken } from '../../../contract/people/account'
import { db } from '../../core/database'
import { holdings } from '../../core/ledger'
import { earn, payoutArrived, penaliseTalent, withdraw } from '../../core/movements'
import { fingerprint } from '../../core/secrets'
import { people, startBackend, upgrade } from '../../testing'
import { assign } from '../disputes/assignment'
import * as penalties from '../disputes/penalties'
import { findOrder, handles, sidesOf, type StoredOrder } from '../disputes/workOrders'
import { addMerchant } from '../merchants/merchants'
import { merchantsToAudit, tasksToAudit } from '../tasks/audits'
import { bannedUntil, ban } from './bans'
import { comeBack, giveUpNumber, noteReturn } from './formerNumbers'
import { bindOutsideAccount, wechat } from './outsideAccounts'
import { accountsNow, accountsToBar, isSamePerson } from './samePerson'
import { callerById, changeNumber, createUser } from './users'

let backend: Awaited<ReturnType<typeof startBackend>>
// Before the first test there is no backend to stop, hence the `?.`; the last one is stopped by
// `afterAll`.
beforeEach(async () => {
  await backend?.stop()
  backend = await startBackend()
})
afterAll(() => backend.stop())

const papers = { id: '', real_name: '赵小满', identity_number: '110101199003077475' }
/**
 * Spread over `papers`, this changes the identity number but keeps the name, so tests that use it
 * tell people apart by number alone.
 */
const hisPapers = { identity_number: '110101199503071002', holder_phone: '' }
const [hers, his, another] = ['13911110001', '13911110002', '13911110003']
/**
 * The phone serves as the name too. Arriving again on the number of a closed account makes a new
 * account with an id of its own.
 */
const arrive = (phone: string) => callerById(createUser({ phone, realname: phone }))!
type Account = ReturnType<typeof arrive>

/**
 * `more` replaces the default rather than adding to it, so passing `{}` sends no `holder_phone` at
 * all, which differs from sending an empty one.
 */
const prove = async (who: Account, more: object = { holder_phone: '' }) =>
  backend.call(who, 'POST /user/edit/info', { ...papers, ...more })
/**
 * The account that asks and the phone that receives the code are separate, so that one account can
 * ask for a code on another's phone. The clock moves on first, which keeps the codes of one test
 * over a minute apart. Mode 2 is used for closing an account, mode 4 for proving papers.
 */
async function codeAt(phone: string, who: Account, smsmode: number) {
  await backend.operate('POST clock', { advance: '61s' })
  expect((await backend.call(who, 'GET /sys/sms', { mobile: phone, smsmode })).success).toBe(true)
  return (await backend.operate(`GET sms/${phone}`)).code as string
}
/**
 * The code has to be validated before the cancellation, which itself carries none.
 */
async function close(who: Account) {
  await backend.call(who, 'GET /sys/user/validationCode', { smscode: await codeAt(who.phone, who, 2) })
  expect(await backend.call(who, 'DELETE /sys/user/cancellation')).toMatchObject({ success: true })
}
const barred = { end_time_sealing: '2099-01-01 00:00:00', reason_for_suspension: '刷单', sealing_operation_name: '' }
const isBarred = (who: Account) => !!bannedUntil(who.id, 'withdrawing')
/** Of the month, this one yuan included. */
const paidThisMonth = async (who: Account) =>
  (await backend.call(who, 'POST /pay/transfer/getTexes', { amount: 1 })).result.sum_amount

/**
 * The address to notify comes from the signed-in account's parameters; posting the `openId` there
 * yields the code that the account then binds. Two accounts given the same `openId` thus hold the
 * same Alipay account.
 */
async function bindAlipay(who: Account, openId: string) {
  const { notify } = JSON.parse((await backend.call(who, 'GET /pay/alipay/param')).result) as { notify: string }
  const told = await fetch(backend.url + notify, { method: 'POST', body: JSON.stringify({ openId, name: 'x' }) })
  const { authCode } = (await told.json()) as { authCode: string }
  expect((await backend.call(who, 'GET /user/bindAlipay', { authorization_code: authCode })).success).toBe(true)
}
/**
 * The sign-in is confirmed first, under the identification code that the direct call to
 * `bindOutsideAccount` then names.
 */
async function bindWechat(who: Account, id: string) {
  const confirmed = { identification_code: 'test-phone', provider: 'weixin', id }
  await fetch(`${backend.url}/notify/signIn`, { method: 'POST', body: JSON.stringify(confirmed) })
  bindOutsideAccount(who, 'test-phone', wechat, id)
}
const addCard = async (who: Account, bank_card_number: string) =>
  expect(
    await backend.call(who, 'POST /application/add', {
      code: 'YXKGL',
      branch_information: '郑州分行',
      bank_card_number,
      bind_mobile_number: who.phone,
      place_account_opening: '郑州',
    }),
  ).toMatchObject({ success: true })

/**
 * This only submits the card, with her number unless another is given. Staff have seen it only
 * after `approve`, and several tests turn on that difference.
 */
async function apply(who: Account, id_number = papers.identity_number) {
  const pictures = { id_number_front_url: '/files/front', id_number_contrary_url: '/files/back' }
  const typed = { entry_type: 0, name: '赵小满', contact_number: who.phone, id_number }
  const sent = { ...typed, ...pictures, id: who.id, code: 'RWSJRZB' } as const
  expect(await backend.call(who, 'POST /task/merchant/info/add', sent)).toMatchObject({ success: true })
}
async function approve({ id }: Account) {
  const decision = { id, code: 'RWSJRZB', version: 1, state: '2' } as const
  expect((await backend.call(people.agent, 'POST /task/merchant/info/audit/check', decision)).success).toBe(true)
}

/** Staff fine them 100 yuan for what they have done before. They are both sides, so that either can be the target. */
function fine({ id }: Account, target_punishment: decisions.Target) {
  // Taking a complaint without a result, and giving it one at once, lets a test fine the same
  // person twice: the second call finds another complaint.
  const order = db.one<StoredOrder>('SELECT * FROM complaints WHERE id NOT IN (SELECT order_id FROM dispute_results)')!
  const [order_id, decided_by] = [order.id, people.agent.id]
  db.insert('dispute_results', { order_id, decided_by, result: 1, describes: '', create_time: '' })
  const penalty = { punishment_type: decisions.penaltyKinds.fine, value: 100, violation_type: '刷单' }
  db.insert('penalties', { ...penalty, order_id, target_punishment })
  // The stored order is overridden so that the account stands on both sides. The value of 100 yuan
  // shows up as a debt of 100_00 cents.
  penalties.carryOut({ ...order, type: 0, user_id: id, complaint_id: id })
}

// An identity number that is taken can be claimed only with a code from the phone of the account
// that holds it. The refusals before that must not reveal which phone this is.
test('a name and number that others know make nobody the same person', async () => {
  const [victim, stranger] = [arrive(hers), arrive(his)]
  expect((await prove(victim)).success).toBe(true)
  // An earlier page sends no phone, and shows what it is told.
  expect(await prove(stranger, {})).toMatchObject({ code: 503, message: expect.stringContaining('帮助与反馈') })
  expect((await prove(stranger)).code).toBe(numberTaken)
  const own = { holder_phone: his, smscode: await codeAt(his, stranger, 4) }
  const guessed = { holder_phone: hers, smscode: '000000' }
  // Whether the phone is the owner's, nobody learns.
  const told = [await prove(stranger, own), await prove(stranger, guessed)].map(({ code, message }) => [code, message])
  // The first attempt has a valid code for the wrong phone, the second a wrong code for the right
  // phone. If the answers differed, numbers could be tried out until one fits.
  expect(told[0]).toEqual(told[1])
  // A code that opens her account is none for this.
  expect((await prove(stranger, { holder_phone: hers, smscode: await codeAt(hers, victim, 2) })).success).toBe(false)

  // She reads the code from her own phone, though the stranger's account asked for it; that is
  // what shows both accounts to be hers.
  const smscode = await codeAt(hers, stranger, 4)
  expect((await prove(stranger, { holder_phone: hers, smscode })).success).toBe(true)
  expect(isSamePerson(victim.id, stranger.id)).toBe(true)
  await close(victim)
  // Once her first account is closed, what is decided about it falls to the one that remains.
  expect(accountsNow(victim.id)).toEqual([stranger.id])
})

// The first to type a number holds it, owner or not. Refusing the name by its phone frees the
// number, after which the owner's proof shuts the stranger out in turn.
test('whoever has typed the number before its owner keeps it until staff free it, or they leave', async () => {
  const [stranger, victim] = [arrive(his), arrive(hers)]
  await prove(stranger)
  expect((await prove(victim)).code).toBe(numberTaken)
  expect(await backend.operate(`GET names/${papers.identity_number}`)).toEqual({ phones: [his] })
  await backend.operate(`POST names/${his}/refuse`)
  expect((await prove(victim)).success).toBe(true)
  expect((await prove(stranger)).code).toBe(numberTaken)
})

test('a ban holds on every account of a person, and ends on all of them', async () => {
  const [first, second] = [arrive(hers), arrive(his)]
  await prove(first)
  const closed = arrive(another)
  await close(closed)
  // Links the closed account to the first by hand, before any ban exists, so that its number
  // becomes one more way back to the same person.
  noteReturn(closed.id, first.id)
  ban(first.id, 'withdrawing', barred)
  const day = { start_time_sealing: '2026-01-01', end_time_sealing: '2099-01-01', reason_for_suspension: '刷单' }
  const change = (state: 0 | 1, who = first) =>
    backend.call(people.agent, 'POST /operation/merchant/state/edit', { id: who.id, state, ...day })
  const publishing = (...who: Account[]) => who.map(({ id }) => !!bannedUntil(id, 'publishing'))
  addMerchant({ id: first.id, entry_type: 0, name: '', merchant_nickname: '', id_number: '' })
  expect(await change(1)).toMatchObject({ success: true })

  const smscode = await codeAt(hers, second, 4)
  expect((await prove(second, { holder_phone: hers, smscode })).success).toBe(true)
  // The second account was clear until its proof joined it to the first; both bans then reach it
  // without being imposed again.
  expect([isBarred(second), publishing(first, second)]).toEqual([true, [true, true]])
  // The closed account was barred from nothing, and is a way back to nothing either.
  const again = arrive(another)
  expect([isBarred(again), publishing(again)]).toEqual([true, [true]])
  // The second account is closed while the ban still holds, and the ban is lifted through the
  // first. A newcomer on the second's number must be free too, so the lifting has to reach closed
  // accounts.
  await close(second)
  expect(await change(0)).toMatchObject({ success: true })
  expect(publishing(first, again, arrive(his))).toEqual([false, false, false])
})

test('whoever has taken over a number in the family bears nothing that its former owner does later', async () => {
  const first = arrive(hers)
  await prove(first)
  await bindWechat(first, 'hers')
  await close(first)
  const son = arrive(hers)
  // His own identity number outweighs the phone number he took over, so from here on the fines of
  // its former owner aren't his.
  expect((await prove(son, hisPapers)).success).toBe(true)
  const owed = (...who: Account[]) => who.map(({ id }) => holdings('wallet', id).debt)
  fine(first, decisions.targets.user)
  // Whoever binds it is looked up anew, and offered what waits.
  await bindAlipay(son, 'his')
  // She has no open account now, so the fine falls on nobody and waits.
  expect([accountsNow(first.id), owed(son)]).toEqual([[], [0]])
  const again = arrive(another)
  await prove(again)
  await bindWechat(again, 'hers')
  // Her proof and the same WeChat account together identify her, and the waiting 100 yuan become
  // her debt. The next fine reaches her directly, which makes 200.
  expect(owed(son, again)).toEqual([0, 100_00])
  fine(first, decisions.targets.user)
  expect(owed(son, again)).toEqual([0, 200_00])
  expect([accountsToBar(again.id), accountsToBar(son.id)]).toEqual([[again.id], [son.id]])

  const { id: order } = db.one<{ id: string }>('SELECT id FROM complaints LIMIT 1')!
  // A debt made under her new account must not pass to the son either when she closes it.
  penaliseTalent({ key: `fine ${order}`, cents: 20_00, user: again.id, remark: '' })
  await close(again)
  expect(owed(son)).toEqual([0])
})

// Both merchants close without having proved a name. A private merchant's card shows that the
// newcomer, with another identity number, is somebody else; a company's card can't show that, so
// the phone number still counts and the fine follows it.
test.each([
  ['private merchant', 0, 0],
  ['company, whose card tells nothing,', 100_00, 1],
])(
  'whoever takes over the number of a %s and proves a name owes %i cents of its fine',
  async (_who, owed, entry_type) => {
    const first = arrive(hers)
    const { identity_number: id_number } = papers
    addMerchant({ id: first.id, entry_type, name: '', merchant_nickname: '', id_number })
    await close(first)
    const next = arrive(hers)
    await prove(next, hisPapers)
    fine(first, decisions.targets.user)
    expect(holdings('wallet', next.id).debt).toBe(owed)
  },
)

// The son is known by his Alipay account across both of his numbers. A newcomer on the number he
// left is still linked to the mother by `isSamePerson`, but `accountsNow`, which names who answers
// for her, gives the son alone.
test('whoever gets the number that the son has given up is a stranger to his mother', async () => {
  const [first, before] = [arrive(hers), arrive(his)]
  await prove(before, hisPapers)
  await bindAlipay(before, 'his')
  await close(before)
  await close(first)
  const son = arrive(hers)
  await prove(son, hisPapers)
  await bindAlipay(son, 'his')
  const next = arrive(his)
  expect([isSamePerson(first.id, next.id), accountsNow(first.id)]).toEqual([true, [son.id]])
})

// Both used the same identity number, one after the other, but with different phones and Alipay
// accounts. That alone passes on neither the ban nor the standing of the closed account.
test('nothing of a closed account follows whoever shares only its number', async () => {
  const [stranger, victim] = [arrive(his), arrive(hers)]
  await prove(stranger)
  await bindAlipay(stranger, 'his')
  ban(stranger.id, 'withdrawing', barred)
  await close(stranger)
  expect((await prove(victim)).success).toBe(true)
  await bindAlipay(victim, 'hers')
  expect([isBarred(victim), accountsNow(stranger.id)]).toEqual([false, []])
})

// The flag says whether the binding, added to the same identity number, is enough to recognise the
// person. The new account has another phone, so that this can't help.
test.each<[string, boolean, (who: Account) => Promise<unknown>]>([
  ['Alipay', true, (who) => bindAlipay(who, 'the same')],
  ['WeChat', true, (who) => bindWechat(who, 'the same')],
  ['bank card, which anybody can type,', false, (who) => addCard(who, '6214850102030407')],
])(
  'whoever comes with the number and %s of a closed account bears what was decided there, and the month’s tax: %s',
  async (_what, isKnown, bind) => {
    const [first, again] = [arrive(hers), arrive(another)]
    await prove(first)
    await bind(first)
    earn({ key: 'pay', cents: 100_00, user: first.id, by: 'service' })
    const [payout] = withdraw({ key: 'payout', cents: 100_00, owner: first.id, way: '', tax: 0, arrives: '2099-01-01' })
    payoutArrived(payout!.id)
    ban(first.id, 'withdrawing', barred)
    await close(first)
    expect((await prove(again)).success).toBe(true)
    // The identity number alone changes nothing yet: no ban, and only the one yuan asked about
    // counts for the month.
    expect([isBarred(again), await paidThisMonth(again)]).toEqual([false, 1])
    await bind(again)
    // When recognised, the 100 yuan paid out to the closed account count as well, so 100 + 1 =
    // 101.
    expect([isBarred(again), await paidThisMonth(again)]).toEqual(isKnown ? [true, 101] : [false, 1])
  },
)

// The stranger has even proved the number and submitted the same card, but without approval that
// is only typing. Approval ties the other newcomer to the closed account and its ban.
test('a merchant whose card staff have seen before is known again, and whoever only types its number isn’t', async () => {
  const [first, stranger, again] = [arrive(hers), arrive(his), arrive(another)]
  await apply(first)
  await approve(first)
  ban(first.id, 'withdrawing', barred)
  await close(first)

  await prove(stranger)
  await apply(stranger)
  await apply(again)
  await approve(again)
  expect([stranger, again].map(isBarred)).toEqual([false, true])
  expect([stranger, again].map(({ id }) => isSamePerson(id, first.id))).toEqual([false, true])
})

// The worker comes back on her old phone, the merchant on a new one with the same approved card. A
// fine on the merchant side belongs in `funds` of the merchant account, so the worker's stays at
// 0.
test('a merchant who comes back to work first, and then as a merchant, pays a merchant’s fine', async () => {
  const first = arrive(hers)
  await apply(first)
  await approve(first)
  await close(first)
  const [worker, merchant] = [arrive(hers), arrive(another)]
  await prove(worker)
  await apply(merchant)
  await approve(merchant)
  fine(first, decisions.targets.merchant)
  expect([worker, merchant].map(({ id }) => holdings('funds', id).debt)).toEqual([0, 100_00])
})

test('a merchant with a card of their own pays nothing that waits for the former owner of their number', async () => {
  const first = arrive(hers)
  await apply(first)
  await approve(first)
  await close(first)
  // The fine is imposed while no account is open, so it waits. The newcomer has the phone number
  // that could claim it, but an approved card with a different identity number.
  fine(first, decisions.targets.merchant)
  const next = arrive(hers)
  await apply(next, hisPapers.identity_number)
  await approve(next)
  expect(holdings('funds', next.id).debt).toBe(0)
})

test('a phone number alone tells who comes back until the carrier may have given it to somebody else', async () => {
  const first = arrive(hers)
  await prove(first)
  ban(first.id, 'withdrawing', barred)
  await close(first)
  // After 89 days the number still tells who it is. The 91 days further on are counted from when
  // `soon` closed, as its use of the number came later than the first closure.
  await backend.operate('POST clock', { advance: '89d' })
  const soon = arrive(hers)
  expect(isBarred(soon)).toBe(true)
  await close(soon)

  await backend.operate('POST clock', { advance: '91d' })
  const late = arrive(hers)
  expect([isBarred(late), isSamePerson(late.id, first.id)]).toEqual([false, false])
  await prove(late)
  // The same identity number settles what the old phone number no longer can, and the ban returns.
  expect([isBarred(late), isSamePerson(late.id, first.id)]).toEqual([true, true])
})

test('whoever hands on the number with which they had come back answers for nothing that its new owner does', async () => {
  const first = arrive(hers)
  await close(first)
  const back = arrive(hers)
  ban(back.id, 'withdrawing', barred)
  // The number is given up while the account still has it; only then does the account move to
  // another.
  giveUpNumber(back)
  changeNumber(back.id, another)
  // Also where she has a newer account besides.
  noteReturn(first.id, arrive(his).id)
  const owner = arrive(hers)
  expect([isBarred(owner), isSamePerson(owner.id, back.id)]).toEqual([false, false])
})

test('nobody is rid of a ban by a second account on the number that their first one has left', async () => {
  const first = arrive(hers)
  await prove(first)
  giveUpNumber(first)
  changeNumber(first.id, another)
  // The second account sits on the number the first has left, and proves itself with a code from
  // the number the first uses now.
  const second = arrive(hers)
  const smscode = await codeAt(another, second, 4)
  expect((await prove(second, { holder_phone: another, smscode })).success).toBe(true)
  await close(second)
  ban(second.id, 'withdrawing', barred)
  // The ban was imposed on a closed account and still meets whoever arrives on its number.
  expect(isBarred(arrive(hers))).toBe(true)
  // Fines stay with the account that is surely theirs.
  expect(accountsNow(second.id)).toEqual([first.id])
})

test('accounts of an earlier version that share a number keep their proof, and bear only what is surely theirs', async () => {
  const [one, other] = [arrive(hers), arrive(his)]
  await prove(one)
  // Two accounts with one number can't come about through the endpoint any more, so the second
  // entry is written straight into the tables, together with the mark that its information is
  // complete.
  const shared = db.one<{ print: string }>(
    'SELECT number_print AS print FROM identities WHERE staff_id = ?',
    one.staffId,
  )!
  db.insert('identities', { staff_id: other.staffId, number_print: shared.print })
  db.update('staff', other.staffId, { is_information_complete: 1 })
  const left = arrive(another)
  await close(left)
  // Records a return to `one` that no shared phone, proof or binding supports, so the upgrade has
  // something to undo.
  comeBack(one.id, [left.id])
  const again = arrive(another)

  // The upgrade hands back another backend, which has to replace the old one for the calls that
  // follow and for the cleanup.
  backend = await upgrade(backend, '2026-12-24 16:20 samePerson')
  // The unsupported return is gone, while the account on the same phone number is still known.
  expect([one, again].map(({ id }) => isSamePerson(id, left.id))).toEqual([false, true])
  expect(isSamePerson(one.id, other.id)).toBe(false)
  expect((await backend.call(other, 'GET /user/getStaff')).result.is_information_complete).toBe(1)
  await close(other)
  // The shared number doesn't make `one` answer for the other account once that is closed.
  expect(accountsNow(other.id)).toEqual([])
})

test('staff leave to colleagues what belongs to another account of theirs, and entries that name their number', async () => {
  const agent = callerById(people.agent.id)!
  const order = db.one<StoredOrder>(
    `SELECT complaints.* FROM complaints JOIN agents ON agents.id = customer_service_id
     WHERE agents.user_id = ? AND end_time IS NULL AND delivery_type = 0`,
    agent.id,
  )!
  const { merchant } = sidesOf(order)
  // Assigns the order anew each time, so the answer reflects what is known about the agent at that
  // moment and not the earlier assignment.
  const standing = () => {
    assign(order)
    return [handles(findOrder(order.id)!, agent), tasksToAudit(agent) > 0]
  }
  expect(standing()).toEqual([true, true])
  // From here the merchant counts as an account of the agent, who loses both the order and the
  // tasks to audit.
  noteReturn(merchant, agent.id)
  expect(standing()).toEqual([false, false])
  const change = {
    id: merchant,
    state: 1 as const,
    start_time_sealing: '',
    end_time_sealing: '',
    reason_for_suspension: '',
  }
  expect((await backend.call(agent, 'POST /operation/user/state/edit', change)).message).toContain('自己的账号')

  const stranger = arrive(his)
  const entries = merchantsToAudit(agent)
  await apply(stranger)
  expect(merchantsToAudit(agent)).toBe(entries + 1)
  // The agent now has the number that the stranger's entry names. The entry leaves the agent's
  // count, and deciding on it by its id is refused as well.
  db.insert('identities', { staff_id: agent.staffId, number_print: fingerprint(papers.identity_number) })
  expect(merchantsToAudit(agent)).toBe(entries)
  const decision = { id: stranger.id, code: 'RWSJRZB', version: 1, state: '2' } as const
  expect((await backend.call(agent, 'POST /task/merchant/info/audit/check', decision)).message).toContain('没有权限')
})
