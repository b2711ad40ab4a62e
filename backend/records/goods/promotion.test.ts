/*
 * Runs promotion work and sample orders through a started backend, as talents, merchants and the
 * operator would. The small helpers at the top each make one request, and the tests chain them
 * into whole stories, with `db` and `holdings` used to set up or read what no page shows. All
 * tests share one backend and its data, which is started once and stopped at the end. What one
 * test takes, buys or uploads is therefore there for the next, and the clock has to be reset by
 * whoever moves it.
 */
import { cpSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { BlobSource, EncodedPacketSink, Input, MP4 } from 'mediabunny'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { mallOrderStates, type SampleRequest } from '../../../contract/goods/orders'
import { goodsMaterialKinds as types, promotionKinds, selections } from '../../../contract/goods/promotion'
import { clipFields, subtitlesOf } from '../../../contract/goods/videos'
import { reviewRequests } from '../../../contract/tasks/reviews'
import { taskTypes } from '../../../contract/tasks/tasks'
import { takeStates } from '../../../contract/tasks/takes'
import { today } from '../../core/clock'
import { db } from '../../core/database'
import { holdings } from '../../core/ledger'
import { goods, promotions } from '../../seeds/promotions'
import { newIntention, people, startBackend } from '../../testing'
import { playedWork } from '../../testing/playedWork'

const { talent, partner } = people
type Person = typeof talent

/**
 * Assigned in `beforeAll`, so the helpers may name it but must not be called before a test runs.
 */
let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

/**
 * Answers the id of the new take, which later requests call `feedbackId`.
 */
const take = async (who: Person, taskId: string) =>
  (await backend.call(who, 'GET /user/tasks/updateUserApplicationStatus', { taskId, isDefaultResume: 1 })).result!
const read = async (who: Person, feedbackId: string) =>
  (await backend.call(who, 'GET /user/tasks/findMyTaskInfo', { feedbackId })).result
const photo = '/files/upFiles/a.png'
/**
 * The defaults are a picture and no text, enough for work whose content a test doesn't care about.
 * Work on a copy passes a text and an empty attachment.
 */
const handIn = (who: Person, feedbackId: string, content = '', attachment = photo) =>
  backend.call(who, 'POST /user/tasks/updateUserSubmitInfo/new', {
    feedbackId,
    content,
    attachment,
    material_video_attachment: '',
  })
/**
 * Sends the whole selection: materials left out of a later call are dropped unless they were
 * downloaded.
 */
const choose = (who: Person, task_id: string, type: 3 | 4, ids: string[]) =>
  backend.call(who, 'POST /materialModule/collectionMaterials', { task_id, type, material_id: ids.join() })
const download = (who: Person, task_id: string, type: 3 | 4, ids: string[]) =>
  backend.call(who, 'POST /materialModule/downloadMaterials', { task_id, type, material_id: ids.join() })
/**
 * With `citation_copy_id` the list holds what the author of that copy recommends.
 */
const list = async (who: Person, task_id: string, type: 1 | 2 | 3, citation_copy_id = '') => {
  const asked = { pageNo: 1, pageSize: 20, type, product_id: goods.coffee, task_id, citation_copy_id }
  return (await backend.call(who, 'GET /materialModule/pageQueryMaterials', asked)).result.records
}

test('a copy and what its author recommends serve the next talent, and both are paid once', async () => {
  const written = await take(talent, promotions.copy)
  const videos = (await list(talent, promotions.copy, types.videos)).map(({ id }) => id)
  // Three are recommended but two downloaded, so that the list further down can show that the
  // downloaded ones count.
  await choose(talent, promotions.copy, selections.recommended, videos.slice(0, 3))
  expect((await download(talent, promotions.copy, selections.recommended, videos.slice(0, 2))).success).toBe(true)
  // A single space is no text.
  expect((await handIn(talent, written, ' ', '')).message).toBe('文案不能为空！')
  expect((await handIn(talent, written, '一杯下去，整个上午都醒着。', '')).success).toBe(true)
  // Once handed in, the selection can't be changed, not even emptied.
  expect((await choose(talent, promotions.copy, selections.recommended, [])).message).toContain('已提交反馈')

  // The merchant whose name it bears pays nothing, and so neither ends it without pay nor adds seats.
  const patron = {
    id: db.one<{ merchant_id: string }>('SELECT merchant_id FROM tasks WHERE id = ?', promotions.copy)!.merchant_id,
  }
  // The merchant tries to settle the work with an income of 0.
  const nothing = {
    taskId: promotions.copy,
    feedbackId: written,
    status: reviewRequests.settle,
    income: '0',
    settledBefore: 0,
  }
  expect((await backend.call(patron, 'GET /merchant/tasks/changeTaskFeedBackStatus', nothing)).message).toContain(
    '没有权限',
  )
  const seats = {
    task_id: promotions.copy,
    increased_number: 5,
    registration_end_date: '',
    work_end_date: '',
    intention_key: newIntention(),
  }
  expect((await backend.call(patron, 'POST /task/renewal/task', seats)).success).toBe(false)

  // The reason given by the operator is what the talent reads as the description of the status.
  await backend.operate(`POST promotion/${written}/return`, { reason: '再写得具体一点' })
  expect(await read(talent, written)).toMatchObject({
    status: takeStates.returned,
    status_description: '再写得具体一点',
  })
  // A returned work can be handed in again, and the later text is the one that others are offered
  // below.
  expect((await handIn(talent, written, '三分钟一杯，整个上午都醒着。', '')).success).toBe(true)
  await backend.operate(`POST promotion/${written}/approve`)
  // The second approval has to fail, or the work would be paid twice.
  expect(await backend.operate(`POST promotion/${written}/approve`)).toHaveProperty('error')

  const cut = await take(partner, promotions.clips)
  const [copy] = await list(partner, promotions.clips, types.copies)
  expect(copy).toMatchObject({ feedback_content: '三分钟一杯，整个上午都醒着。', user_id: talent.id })
  // The third video, recommended but never downloaded, is missing. Both sides are sorted because
  // the order of the list doesn't matter here.
  expect((await list(partner, promotions.clips, types.videos, copy!.id)).map(({ id }) => id).sort()).toEqual(
    videos.slice(0, 2).sort(),
  )
  const copying = (copying_id: string) =>
    backend.call(partner, 'GET /user/tasks/choose/copying', { feedbackId: cut, copying_id })
  expect((await copying(copy!.id)).success).toBe(true)
  // A different copy is chosen for the same work, which is refused since the first choice stands.
  const others = await list(partner, promotions.clips, types.copies)
  expect((await copying(others[1]!.id)).message).toBe('文案只能选择一次。')

  // The author works with their own copy, to be used for the refused citation below.
  const own = await take(talent, promotions.clips)
  await backend.call(talent, 'GET /user/tasks/choose/copying', { feedbackId: own, copying_id: copy!.id })
  await handIn(talent, own)
  await backend.operate(`POST promotion/${own}/approve`)
  const mine = async () => {
    const sent = { pageNo: 1, pageSize: 50, recycle_bin: 0, taskTitle: '' }
    const { records } = (await backend.call(talent, 'GET /user/tasks/findMyTaskList', sent)).result
    return records.find(({ id }) => id === written)!.amount
  }
  // Taken after the approvals, so that the difference further down holds citations and sales and
  // not the pay for the work itself.
  const before = holdings('wallet', talent.id).frozen
  // The list and the page of a single work have to show the same amount.
  expect([await mine(), (await read(talent, written)).completion_income]).toEqual(['20.00', '20.00'])
  // Claims that the work `by` used the copy. By default that is the partner's, at this point taken
  // but not yet approved.
  const cite = (by = cut) => backend.operate(`POST promotion/${written}/citation`, { by, amount: '2.00' })
  expect(await cite()).toEqual({ error: 'That work isn’t approved yet.' })
  await handIn(partner, cut)
  await backend.operate(`POST promotion/${cut}/approve`)
  await cite()
  expect(await cite()).toEqual({ error: 'This citation has been paid.' })
  // The talent's own work is approved by now, so it is refused for its author and not for its
  // state.
  expect(await cite(own)).toEqual({ error: 'Nobody is paid for working with their own material.' })
  // The total over all goods, which saves knowing which of them the copy advertises.
  const sold = () => db.one<{ count: number }>('SELECT sum(sales_volume) AS count FROM mall_goods')!.count
  const soldBefore = sold()
  await backend.operate(`POST promotion/${written}/sale`, { order: 'A1', amount: '39.90', count: 2 })
  await backend.operate(`POST promotion/${written}/sale`, { order: 'A2', amount: '10.00' })
  await backend.operate(`POST promotion/${written}/refund`, { order: 'A2' })
  // A1 adds two pieces, and what A2 adds its refund takes away again.
  expect(sold() - soldBefore).toBe(2)
  // 2.00 for the citation and 3.99 as a tenth of the 39.90 sold. The 10.00 of A2 leaves nothing
  // behind.
  expect(holdings('wallet', talent.id).frozen - before).toBe(2_00 + 3_99)
  // The commission of the refunded order never came in, so no bill says that it was taken.
  const bills = { code: 'WDSZMX', underway: 1, pageNo: 1, pageSize: 50, time: today().slice(0, 7) } as const
  const { records: billed } = (await backend.call(talent, 'GET /task/capital/userBillPage', bills)).result
  const amounts = billed.filter(({ way }) => way === '商品推广收入').map(({ amount }) => amount)
  // A tenth of the refunded 10.00 would be the -1.00 that must not appear.
  expect([amounts.includes('3.99'), amounts.includes('-1.00')]).toEqual([true, false])
  const income = await backend.call(talent, 'GET /user/tasks/salesIncomeDetails', { feedback_id: written })
  // The refunded order is left out of the total, yet listed with its refund.
  expect(income.result).toMatchObject({
    saleTotalAmount: '39.90',
    anticpatedIncome: '3.99',
    salesDetailsList: [{ refund_amount: '10.00', refund_count: 1 }],
  })
  const cited = await backend.call(talent, 'GET /user/tasks/viewIncomeDetails', { feedback_id: written })
  expect(cited.result).toMatchObject([{ NAME: expect.any(String), settlement_amount: '2.00' }])
  // The partner asks for the settlement of the talent's work and is refused.
  expect((await backend.call(partner, 'GET /user/tasks/findSettlementDetails', { feedback_id: written })).success).toBe(
    false,
  )
})

test('newcomers read their price for the work that has it, and the usual one for all other', async () => {
  const { newcomer } = people
  // Reads two flags: whether the person counts as new in general, and whether the listed task is
  // offered to them as such. The second is undefined while the list has no such flag for it.
  const prices = async () => {
    const asked = { pageNo: 1, pageSize: 50, taskClassification: promotionKinds.copy }
    const { records } = (await backend.call(newcomer, 'GET /user/tasks/findUserOpenTaskList', asked)).result
    const own = records.find(({ id }) => id === promotions.copy)?.is_it_a_new_user
    return [(await backend.call(newcomer, 'GET /user/getStaff')).result.is_it_a_new_user, own]
  }
  // Before any work is taken the general flag is set and the task has none of its own.
  expect(await prices()).toEqual([1, undefined])
  await playedWork(() => backend).saveResume(newcomer)
  await take(newcomer, promotions.copy)
  // The first work has taken the newcomer's price: the flag has moved from the person to that
  // task.
  expect(await prices()).toEqual([0, 1])
  // A second work taken meanwhile goes at the usual price.
  expect(await read(newcomer, await take(newcomer, promotions.clips))).toMatchObject({ is_it_a_new_user: 0 })
  // Giving back both works frees the newcomer's price again, so the flags are as at the start.
  for (const taskId of [promotions.clips, promotions.copy])
    await backend.call(newcomer, 'GET /user/tasks/delUserApplicationStatus', { taskId })
  expect(await prices()).toEqual([1, undefined])
})

test('ten materials at most, and what is downloaded stays', async () => {
  const [who, task] = [partner, promotions.copy]
  await take(who, task)
  const [one, two, three] = (await list(who, task, types.videos)).map(({ id }) => id) as [string, string, string]
  // Two are chosen and one of them downloaded, then the selection is replaced by a third.
  await choose(who, task, selections.download, [one, two])
  expect((await download(who, task, selections.download, [one])).success).toBe(true)
  await choose(who, task, selections.download, [three])
  // The downloaded one has stayed with status 1, the third was added with 0, and the second is
  // gone.
  const kept = await backend.call(who, 'GET /materialModule/listCollectionMaterials', { task_id: task, type: 4 })
  expect(kept.result.video.map(({ id, download_status }) => [id, download_status]).sort()).toEqual(
    [
      [one, 1],
      [three, 0],
    ].sort(),
  )
  // It was dropped with the replaced selection, so it can't be downloaded.
  expect((await download(who, task, selections.download, [two])).success).toBe(false)
  // Eleven made-up ids, one more than allowed. The message about the number shows that it is the
  // count that stops them.
  const many = Array.from({ length: 11 }, (_, at) => `${at}`)
  expect(await choose(who, task, selections.download, many)).toMatchObject({
    code: 400,
    message: '最多只能选择10个素材!',
  })
})

/** The track stays, and nothing is in it: each table of its samples has no rows. */
function withoutSamples(path: string) {
  const data = readFileSync(path)
  // How far behind the start of a table's four-letter name its count stands: four bytes of name
  // and four of version and flags make 8. In `stsz` a sample size of four bytes comes in between,
  // which makes 12.
  const counts = { stts: 8, stsc: 8, stco: 8, stsz: 12 }
  // Each count is overwritten with zero in place, so the file keeps its length and all other
  // offsets stay valid.
  for (const [table, at] of Object.entries(counts)) data.writeUInt32BE(0, data.indexOf(table) + at)
  return data
}

test('a video is merged three times, of the clips of its goods only', async () => {
  const spec = '1780000000000030001'
  const info = (await backend.call(talent, 'GET /wxdistribution/distributionGoodsInfo', { id: spec })).result
  // A field may hold several clips separated by commas, so they are flattened into one list in the
  // order of the fields.
  const clips = clipFields.flatMap((field) => info[field].split(','))
  const row = db.one<{ id: string; task_id: string }>(
    'SELECT id, task_id FROM takes WHERE user_id = ? AND status = 40',
    talent.id,
  )!
  // Turns work that the seeds have given the talent into work for which a video is to be created
  // from the clips of these goods.
  db.update('tasks', row.task_id, {
    task_type: taskTypes.announcement,
    do_users_need_to_create: 2,
    material_library_id: spec,
  })
  const merge = (video: string[], bgMusic = '', words = '好茶') =>
    backend.call(talent, 'GET /materialModule/materialsAlignment', {
      text: words,
      video: video.join(),
      bgMusic,
      work_id: row.task_id,
    })
  // Four clips are one too few.
  expect((await merge(clips.slice(0, 4))).message).toContain('最少选择5个')
  // Five clips, so the count is right, but the last doesn't belong to the goods.
  expect((await merge([...clips.slice(0, 4), 'https://example.com/x.mp4'])).message).toContain('不属于该商品')
  expect((await merge(clips.slice(0, 5), 'https://example.com/x.mp3')).success).toBe(false)
  // Words that are punctuation marks alone leave nothing for the subtitles.
  expect((await merge(clips.slice(0, 5), '', '，，。')).message).toContain('只有标点')
  const [film, music] = ['/files/upFiles/film.mp4', '/files/upFiles/music.m4a']
  const samples = 'public/static/images/samples'
  cpSync(`${samples}/lessons/camera.mp4`, join(backend.folder, film))
  cpSync(`${samples}/music/tea.m4a`, join(backend.folder, music))
  // Makes the copied film one of the goods' own clips. Without this the merge would be refused for
  // a foreign clip and never get to comparing formats.
  db.run('UPDATE goods_clips SET brand_introduction = ? WHERE spec_id = ?', film, spec)
  db.insert('tracks', { id: '1', audio_name: '茶歇', audio_address: music })
  expect((await merge([...clips.slice(0, 4), film])).message).toContain('格式不一致')
  const silence = music.replace('music', 'silence')
  // The silent track is entered in the library like a proper one, so that the refusal comes from
  // reading the file and not from an unknown address.
  writeFileSync(join(backend.folder, silence), withoutSamples(`${samples}/music/tea.m4a`))
  db.insert('tracks', { id: '2', audio_name: '无声', audio_address: silence })
  expect((await merge(clips.slice(0, 5), silence)).message).toBe('所选视频或音乐无法读取，请更换后再试。')

  const [first, second, third, fourth, fifth] = clips as [string, string, string, string, string]
  // The first of three merges. That all three work shows that the refused attempts above haven't
  // been counted.
  expect(await merge(clips.slice(0, 5))).toMatchObject({ success: true })
  expect(await merge(clips.slice(0, 5))).toMatchObject({ success: true })
  // Not in the order of the fields, so that the comparison below can tell that the order asked for
  // is kept.
  const { result: made } = await merge([fifth, second, third, first, fourth], music)
  // The same clips as in the first merge, which worked; what has changed is that three videos have
  // been made.
  expect((await merge(clips.slice(0, 5))).message).toContain('次数已用完')
  // The last video made is the one the work keeps.
  expect(await read(talent, row.id)).toMatchObject({
    video_generate_count: 3,
    copywriting: '好茶',
    composite_video: made,
  })

  const file = async (address: string) => {
    const answer = await fetch(new URL(address, backend.url))
    return new Input({ source: new BlobSource(await answer.blob()), formats: [MP4] })
  }
  // The encoded pictures of a video, one text for each packet. They are compared undecoded, so any
  // new encoding would show.
  const pictures = async (address: string) => {
    const found: string[] = []
    const packets = new EncodedPacketSink((await (await file(address)).getPrimaryVideoTrack())!).packets()
    for await (const { data } of packets) found.push(Buffer.from(data).toString('base64'))
    return found
  }
  const parts = await Promise.all([fifth, second, third, first, fourth].map(pictures))
  // The merged video holds the packets of its clips, one clip after the other and nothing in
  // between.
  expect(await pictures(made)).toEqual(parts.flat())
  const video = await file(made)
  const [sound, picture] = [await video.getPrimaryAudioTrack(), await video.getPrimaryVideoTrack()]
  // With 0 digits the two lengths may differ by less than half a second, as sound and pictures
  // don't end at the same instant.
  expect(await sound!.computeDuration()).toBeCloseTo(await picture!.computeDuration(), 0)
  // The first subtitle starts with the video and ends within its eighth second.
  expect(await (await fetch(new URL(subtitlesOf(made), backend.url))).text()).toContain('00:00:00.000 --> 00:00:07.')
})

test('approved work goes on selling and being used by itself, but brings newcomers nothing more', async () => {
  // Takes a work through to approval: a resume first, then taking, handing in and the operator's
  // word.
  const approved = async (who: Person) => {
    await playedWork(() => backend).saveResume(who)
    const work = await take(who, promotions.towel)
    await handIn(who, work)
    await backend.operate(`POST promotion/${work}/approve`)
    return work
  }
  const works = [await approved(partner), await approved(people.newcomer)]
  // Enough days for approved work to have sales and citations without anybody reporting them.
  await backend.operate('POST clock', { advance: '11d' })
  const earned = async (who: Person, feedback_id: string) =>
    (await backend.call(who, 'GET /user/tasks/findSettlementDetails', { user_id: who.id, feedback_id })).result
  // A set, because a work may have any number of sales and citations; what matters is that each
  // kind occurs.
  const remarks = new Set((await earned(partner, works[0]!)).map(({ remark }) => remark))
  expect(remarks).toEqual(new Set(['任务酬劳', '销售佣金', '素材被引用']))
  // For the newcomer's work there is a single entry, with neither sales nor citations after it.
  expect(await earned(people.newcomer, works[1]!)).toHaveLength(1)
  // The clock is shared with the next test, which counts days from the present.
  await backend.operate('POST clock', { reset: true })
})

test('a sample is paid, shipped, received and paid back, each once', async () => {
  // Not a constant: the work is given back and taken anew further down.
  let feedback = await take(talent, promotions.source)
  const areas = { address_province: '410000', address_city: '410100', address_area: '410105' }
  const address = {
    code: 'SHDZ',
    name: '林晓',
    phone_number: '13800000001',
    ...areas,
    details_address: '花园路2号',
    default_address: 1,
  }
  const first = (await backend.call(talent, 'POST /application/add', address)).result
  const second = (await backend.call(talent, 'POST /application/add', { ...address, details_address: '花园路3号' }))
    .result
  const listed = (await backend.call(talent, 'POST /application/pageList', { code: 'SHDZ' })).result.records
  // Both were added as the default address; the later one has taken that over from the first.
  expect(listed.filter(({ default_address }) => default_address).map(({ id }) => id)).toEqual([second.id])

  const { specs_list: specs } = (await backend.call(talent, 'GET /sample/getSpecsById', { product_id: goods.tea }))
    .result
  // Orders two pieces at 59.00, so 118 is the right amount to confirm. The other arguments change
  // who orders, for which work and to which address.
  const order = (payment_amount: number, who = talent, task_feedback_id = feedback, to = first.id) =>
    backend.call(who, 'POST /sample/addOrder', {
      intention_key: newIntention(),
      zor_product_id: goods.tea,
      specification_id: specs[0]!.id,
      shipping_address_id: to,
      product_count: 2,
      remark: '',
      total_amount: payment_amount,
      payment_amount,
      benefits_amount: '',
      payment_method: '支付宝',
      task_type: 1,
      task_id: promotions.source,
      task_feedback_id,
    })
  const offer = async () =>
    (await backend.call(talent, 'GET /sample/getSpecsById', { product_id: goods.tea, task_feedback_id: feedback }))
      .result
  const bringsCashBack = async () => (await offer()).brings_cash_back
  expect(await offer()).toMatchObject({ brings_cash_back: true, work_is_over: false })
  // The amount the page confirms differs from the price, so nothing is ordered.
  expect((await order(1)).message).toContain('价格已更新')
  // The partner names the talent's work, which isn't theirs.
  expect((await order(118, partner)).success).toBe(false)
  const placed = (await order(118)).result
  const unpaidOrders = async () =>
    (await backend.call(talent, 'POST /sample/orderList', { orderStatus: 0, pageNum: 1, pageSize: 10 })).result.records
  const [waiting] = await unpaidOrders()
  // Asks again for payment of the same order, which closes the payment that was opened when it was
  // placed.
  const again = (await backend.call(talent, 'GET /sample/payForOrder', { id: waiting!.id, payment_amount: '' })).result
  // The first payment was closed by the second, so its money goes back. The second one pays the
  // order, and paying the first once more changes nothing.
  expect([await backend.pay(placed), await backend.pay(again), await backend.pay(placed)]).toEqual([
    'refunded',
    'paid',
    'refunded',
  ])

  const status = async () => (await backend.call(talent, 'GET /sample/id', { id: waiting!.id })).result.order_status
  const ask = (wanted: SampleRequest) =>
    backend.call(talent, 'POST /sample/upOrderstatus', { id: waiting!.id, status: wanted })
  // A paid order can't be cancelled any more, and the next line shows that it can't be received
  // before it has shipped.
  expect((await ask(-1)).success).toBe(false)
  expect((await ask(3)).success).toBe(false)
  await backend.operate(`POST orders/${waiting!.id}/ship`, { number: 'SF1' })
  await ask(3)
  // Received, but the work isn't approved yet, so it waits and doesn't complete.
  expect(await status()).toBe(mallOrderStates.cashBack)
  const had = holdings('wallet', talent.id).available
  // A further sample brings nothing back, which the talent reads before they pay.
  expect(await bringsCashBack()).toBe(false)

  // Left unpaid until its time to pay has run out.
  const late = (await order(118)).result
  await backend.operate('POST clock', { advance: '24h' })
  const all = await backend.call(talent, 'POST /sample/orderList', { orderStatus: null, pageNum: 1, pageSize: 10 })
  // Newest first. The late order never had a promise, while the first still shows the price of one
  // piece.
  expect(all.result.records.slice(0, 2)).toMatchObject([
    { order_status: mallOrderStates.cancelled, promised_rebate: '0.00' },
    { order_status: mallOrderStates.cashBack, promised_rebate: '59.00' },
  ])
  // Whoever pays after the cancellation gets the money back.
  expect(await backend.pay(late)).toBe('refunded')

  // Orders, pays and ships one sample. The newest paid order is taken to be the one just bought,
  // since the list begins with the latest.
  const bought = async (who = talent, work = feedback, to = first.id) => {
    await backend.pay((await order(118, who, work, to)).result)
    const asked = { orderStatus: mallOrderStates.paid, pageNum: 1, pageSize: 10 }
    const [last] = (await backend.call(who, 'POST /sample/orderList', asked)).result.records
    await backend.operate(`POST orders/${last!.id}/ship`, { number: 'SF2' })
    return last!.id
  }
  const receive = (id: string, who = talent) => backend.call(who, 'POST /sample/upOrderstatus', { id, status: 3 })
  const stateOf = async (id: string, who = talent) =>
    (await backend.call(who, 'GET /sample/id', { id })).result.order_status
  // Further samples for the same work, both without a promise: one to be received before the work
  // is given back, one after.
  const [here, underWay] = [await bought(), await bought()]
  await receive(here)
  // Without a promise there is nothing to wait for, so receipt completes the order at once.
  expect(await stateOf(here)).toBe(mallOrderStates.completed)
  const unpaid = (await order(118)).result

  // Whoever gives the work back has bought the goods, also those that were received before.
  await backend.call(talent, 'GET /user/tasks/delUserApplicationStatus', { taskId: promotions.source })
  expect((await order(118)).message).toContain('该任务已结束')
  // The work was the caller's own but has ended, which the page has to tell apart from a sample
  // that merely brings nothing back.
  expect(await offer()).toMatchObject({ brings_cash_back: false, work_is_over: true })
  // The unpaid order was cancelled along with the work, and the payment opened for it is closed as
  // well.
  expect(await unpaidOrders()).toEqual([])
  expect(await backend.pay(unpaid)).toBe('refunded')
  await receive(underWay)
  // The first order had been waiting for its cash back; now it is completed without one, which the
  // unchanged balance confirms.
  expect([await status(), await stateOf(underWay)]).toEqual([mallOrderStates.completed, mallOrderStates.completed])
  expect(holdings('wallet', talent.id).available).toBe(had)

  // Approved work brings the price of one piece back, and once.
  const work = await take(partner, promotions.source)
  const home = (await backend.call(partner, 'POST /application/add', address)).result.id
  // Never paid, but ordered first, so this one gets the promise.
  await order(118, partner, work, home)
  // The second order for the same work is paid and shipped while the first still holds the
  // promise.
  const sample = await bought(partner, work, home)
  await receive(sample, partner)
  await handIn(partner, work)
  const { available } = holdings('wallet', partner.id)
  // The first that was ordered has the promise, and leaves it to the next when it is given up.
  expect(await stateOf(sample, partner)).toBe(mallOrderStates.completed)
  const asked = { orderStatus: mallOrderStates.unpaid, pageNum: 1, pageSize: 10 }
  const [givenUp] = (await backend.call(partner, 'POST /sample/orderList', asked)).result.records
  // Cancelling passes the promise on. The sample received long since goes back from completed to
  // waiting for the work.
  await backend.call(partner, 'POST /sample/upOrderstatus', { id: givenUp!.id, status: -1 })
  expect(await stateOf(sample, partner)).toBe(mallOrderStates.cashBack)
  await backend.operate(`POST promotion/${work}/approve`)
  // Read twice on purpose: every request may settle what is due, and the second must not pay
  // again.
  for (const _again of [1, 2]) expect(await stateOf(sample, partner)).toBe(mallOrderStates.completed)
  // 59.00 for one piece, although two were bought for 118.00.
  expect(holdings('wallet', partner.id).available - available).toBe(59_00)

  // Work that is to end before its sample can have arrived goes on, but not for ever.
  const start = today()
  // Whole days between the first day of this part and the deadline, found by dividing milliseconds
  // by those of a day.
  const daysLeft = async () =>
    (Date.parse((await read(talent, feedback)).feedback_deadline!) - Date.parse(start)) / 86_400_000
  // The task ends today, so without the extra time for a sample the work would have no days left.
  db.update('tasks', promotions.source, { work_end_date: start })
  feedback = await take(talent, promotions.source)
  expect(await daysLeft()).toBe(10)
  await backend.operate('POST clock', { advance: '1d' })
  const inTime = await bought()
  // Bought a day later, so the ten days are counted from then: 1 + 10 = 11.
  expect(await daysLeft()).toBe(11)
  await backend.operate('POST clock', { advance: '10d' })
  await receive(inTime)
  // Received on day 11, which would give 21, but the limit is twenty days after the planned end.
  expect(await daysLeft()).toBe(20)

  // So has whoever lets its time run out.
  const tooLate = await bought()
  expect(await stateOf(inTime)).toBe(mallOrderStates.cashBack)
  // Far beyond the deadline, and nothing was handed in, so the work fails.
  await backend.operate('POST clock', { advance: '90d' })
  await receive(tooLate)
  expect((await read(talent, feedback)).status).toBe(takeStates.failed)
  // Both are completed with nothing paid: the one that was waiting with a promise and the one that
  // had none.
  for (const id of [inTime, tooLate])
    expect((await backend.call(talent, 'GET /sample/id', { id })).result).toMatchObject({
      order_status: mallOrderStates.completed,
      promised_rebate: '0.00',
      rebate: '0.00',
    })
  await backend.operate('POST clock', { reset: true })
})
