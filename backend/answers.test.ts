/*
 * Starts one backend for the whole file and sends it, as five different people, calls one after
 * another in a single test. The calls work on the same sample rows, so their order counts: a row
 * is read and changed before it is deleted. Most ids are looked up in the database just before
 * they are needed. Whatever is answered without success lands in one list, which has to be empty
 * at the end.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { mallOrderStates } from '../contract/goods/orders'
import { selections } from '../contract/goods/promotion'
import { reviewRequests } from '../contract/tasks/reviews'
import { taskStates } from '../contract/tasks/tasks'
import { takeStates } from '../contract/tasks/takes'
import { materialKinds, viewKinds } from '../contract/materials'
import type { EndpointName, Sent } from '../contract/envelope'
import { after } from './core/clock'
import { db } from './core/database'
import { customerIds } from './seeds/customers'
import { promotions } from './seeds/promotions'
import { newIntention, people, startBackend } from './testing'

const { agent, merchant, partner, supervisor, talent } = people
let backend: Awaited<ReturnType<typeof startBackend>>
// `void` leaves the hook with nothing to return. Vitest would take a returned function for a
// teardown.
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

/** One of the samples: `idOf('resumes WHERE user_id = ?', talent.id)`. */
const idOf = (where: string, ...values: (string | number)[]) =>
  db.one<{ id: string }>(`SELECT id FROM ${where}`, ...values)?.id ?? `none in ${where}`

/**
 * What no other test asks for with success. Each answer is held against the contract; with a new endpoint that has a
 * test of its own, nothing is to be done here.
 */
test('what has no story of its own answers by the contract, too', async () => {
  // Refusals are gathered instead of failing at the first, so one run names all of them. Only a
  // call that throws ends the test early.
  const refused: string[] = []
  // A text passes as it is. In an object `success` decides when it is there, even beside a status
  // of '0000'; otherwise the status has to be '0000', and an object with neither counts as
  // refused.
  async function ask<Name extends EndpointName>(who: { id: string }, name: Name, sent: Sent<Name>) {
    const answer = (await backend.call(who, name, sent)) as object | string
    if (
      typeof answer === 'object' &&
      !('success' in answer ? answer.success : 'status' in answer && answer.status === '0000')
    )
      refused.push(`${name}: ${JSON.stringify(answer)}`)
  }

  // A missing sample doesn't throw here: `idOf` then gives a text such as `none in resumes WHERE
  // user_id = ?`, which is sent as the id and tells which lookup found nothing.
  const resume = idOf('resumes WHERE user_id = ?', talent.id)
  await ask(talent, 'GET /resume/findResumeInfoById', { resume_id: resume })
  // Asked a second time because `ask` only judges an answer and hands nothing back, while the
  // update below needs the form itself.
  const form = (await backend.call(talent, 'GET /resume/findResumeInfoById', { resume_id: resume })).result
  // The form goes back as it was read, but for two fields: skills are sent as bare ids, and the
  // education list under another name. Both stand after the spread, so they win over fields of the
  // same name.
  await ask(talent, 'POST /resume/updateResume', {
    ...form,
    personal_skills: form.personalSkillsList.map(({ id }) => id),
    resumeEducationList: form.resumeEducationInformationList,
  })
  await ask(talent, 'POST /resume/defaultResumeSettings', { id: resume })
  // Comes after all other calls that need this resume.
  await ask(talent, 'POST /resume/deleteResumeById', { resume_id: resume })
  await ask(talent, 'POST /resume/saveSkillsLabe', { label_name: '修图' })
  await ask(talent, 'POST /resume/deleteSkillsLabeById', { id: idOf('skill_labels WHERE user_id = ?', talent.id) })
  await ask(talent, 'GET /resume/findUserSynopsisById', { user_id: talent.id, evaluator: '' })

  // Looked up once and kept, as all four calls are about the same take: into the bin, out again,
  // in once more, and then deleted from there. Without the third call the last would find the bin
  // without it.
  const failed = idOf('takes WHERE user_id = ? AND status = ?', talent.id, takeStates.failed)
  await ask(talent, 'POST /user/tasks/delMyTaskToRecycleBin', { id: failed })
  await ask(talent, 'POST /user/tasks/recoverTaskForRecycleBin', { id: failed })
  await ask(talent, 'POST /user/tasks/delMyTaskToRecycleBin', { id: failed })
  await ask(talent, 'POST /user/tasks/delRecycleBinTask', { id: failed })

  await ask(talent, 'GET /user/tasks/updateUserApplicationStatus', { taskId: promotions.clips, isDefaultResume: 1 })
  // Shared by the next two calls, so that what is taken back is exactly what was collected.
  const chosen = {
    task_id: promotions.clips,
    type: selections.recommended,
    material_id: idOf('goods_materials WHERE type = 2'),
  }
  await ask(talent, 'POST /materialModule/collectionMaterials', chosen)
  await ask(talent, 'POST /materialModule/cancleCollectionMaterials', chosen)
  await ask(talent, 'GET /materialModule/listDownloadMaterials', {
    task_id: promotions.clips,
    type: selections.recommended,
  })
  const order = idOf('mall_orders WHERE user_id = ? AND order_status = ?', talent.id, mallOrderStates.unpaid)
  // The order and the address belong to the same user. Both address endpoints get the same object.
  const readdressed = { id: order, shipping_address_id: idOf('addresses WHERE userid = ?', talent.id) }
  await ask(talent, 'POST /order/address/up', readdressed)
  await ask(talent, 'POST /sample/upOrderAddress', readdressed)
  await ask(talent, 'GET /pay/getPayOrder/result', { id: order })

  for (const code of ['YPSCGL', 'SQSPB', 'YLSCK', 'XMPZ'] as const)
    await ask(talent, 'POST /application/pageList', { code, pageNo: 1, pageSize: 50 })
  await ask(talent, 'POST /user/unbind', { userId: talent.id, type: 2 })
  await ask(talent, 'GET /global/public/key/config', { type: 1, config_key: 'homepage_carousel_image' })

  const group = idOf('material_products WHERE merchant_id = ?', merchant.id)
  const copy = idOf('materials WHERE merchant_id = ? AND type = ?', merchant.id, materialKinds.copy)
  // Anything but a copy is a view here, so `copy` and `view` can't be the same row, and
  // `saveCombination` below gets one of each.
  const view = idOf('materials WHERE merchant_id = ? AND type <> ?', merchant.id, materialKinds.copy)
  const combination = idOf('combinations WHERE merchant_id = ?', merchant.id)
  // A group made only to be deleted at the end. `group` can't serve for that, since materials and
  // combinations are still saved into it. The call is made directly because its result, the new
  // id, is needed.
  const unused = (await backend.call(merchant, 'POST /materialModule/saveMaterialProducts', { name: '旧茶' })).result
  await ask(merchant, 'GET /materialModule/findMaterialProductsById', { id: group })
  await ask(merchant, 'POST /materialModule/updateMaterialProducts', { id: group, name: '新茶' })
  await ask(merchant, 'GET /materialModule/findMaterialById', { id: copy })
  await ask(merchant, 'POST /materialModule/updateMaterial', { id: copy, copy_name: '第二篇' })
  await ask(merchant, 'GET /materialModule/findCombinationById', { id: combination })
  await ask(merchant, 'POST /materialModule/updateCombination', { id: combination, combination_name: '第二组' })
  await ask(merchant, 'POST /materialModule/saveCombination', { copyid: copy, view_id: view })
  await ask(merchant, 'POST /materialModule/saveMaterial', {
    material_product_id: group,
    type: materialKinds.copy,
    material_content: '一杯就醒。',
  })
  const written = {
    type: viewKinds.pictures,
    copywriting_content: '<p>好用</p>',
    view_content: '/files/upFiles/a.png',
  }
  await ask(merchant, 'POST /task/announce/saveCombination', {
    material_product_id: group,
    combination_list: [written],
  })
  // The deletions wait until the combination and the copy have been read, changed and used by the
  // calls above.
  await ask(merchant, 'POST /materialModule/delBatchCombination', { list: [combination] })
  await ask(merchant, 'POST /materialModule/delBatchMaterial', { list: [copy] })
  await ask(merchant, 'POST /materialModule/delBatchMaterialProducts', { list: [unused] })

  // The task must not lie in the recycle bin yet: the first call below puts it there, the second
  // deletes it from there.
  const ended = idOf(
    'tasks WHERE merchant_id = ? AND task_status = ? AND recycle_bin = 0',
    merchant.id,
    taskStates.finished,
  )
  await ask(merchant, 'POST /task/del/to/recycle/bin', { id: ended })
  await ask(merchant, 'POST /task/del/recycle/bin', { id: ended })
  // Read first and sent back whole, so the edit leaves the merchant's details as they were. `code`
  // is set after the spread and replaces one that was read.
  const own = (await backend.call(merchant, 'POST /task/merchant/info', { id: merchant.id })).result
  await ask(merchant, 'POST /task/merchant/info/edit', { ...own, code: 'RWSJRZB' })
  await ask(merchant, 'GET /task/capital/feedback/export', {
    task_id: idOf('tasks WHERE merchant_id = ?', merchant.id),
  })
  await ask(merchant, 'POST /complaints/updateQuickReplyQuotesById', {
    id: idOf('quick_replies WHERE user_id = ?', merchant.id),
    content: '您好',
  })
  // The whole row is taken, as accepting needs both its task and its own id. The `!` is for the
  // type checker only: without such a row, reading a field below throws and ends the test instead
  // of adding to `refused`.
  const application = db.one<{ task_id: string; user_id: string; id: string }>(
    'SELECT * FROM takes WHERE merchant_id = ? AND status = 0',
    merchant.id,
  )!
  const work = db.one<{ task_id: string; user_id: string }>(
    'SELECT * FROM takes WHERE merchant_id = ? AND status = ? AND user_id <> ?',
    merchant.id,
    takeStates.submitted,
    '',
  )!
  await ask(merchant, 'GET /common/tasks/complaint', {
    taskId: work.task_id,
    userId: work.user_id,
    type: 1,
    content: '没有按要求完成',
    attachmentUrl: '',
  })
  // Here `listMap` carries the id of the take, not that of its user.
  await ask(merchant, 'GET /merchant/tasks/changeTaskUserStatusList', {
    taskId: application.task_id,
    listMap: application.id,
    status: reviewRequests.accept,
  })

  await ask(agent, 'GET /operation/usage', {})
  await ask(agent, 'GET /share/info/getShareList', { pageNo: 1, pageSize: 10 })
  // The order makes the choice definite: the complaint with the highest id.
  await ask(agent, 'POST /complaints/updateApprovaltime', { id: idOf('complaints ORDER BY id DESC') })
  await ask(agent, 'GET /sys/quartzJob/execute', { id: '1694282280448483330' })

  await ask(partner, 'GET /distribution/details', { expert_id: idOf('experts WHERE user_id = ?', partner.id) })
  const sample = idOf("sample_orders WHERE user_id = ? AND logistics_tracking_number <> ''", partner.id)
  await ask(partner, 'GET /distribution/sample/getOrderInfoById', { id: sample })
  await ask(partner, 'GET /distribution/sample/queryLogisticsById', { id: sample })
  const bill = idOf("bills WHERE owner_id = ? AND movement = 'earn by orders'", partner.id)
  await ask(partner, 'GET /wxdistribution/wxDisBillDetails', { id: bill })
  // The visit needs a next date. It is counted from the clock, so it doesn't slip into the past as
  // the test ages, and cut to ten characters, the length of YYYY-MM-DD.
  await ask(partner, 'POST /customer/service/addVisitRecord', {
    fk_basic_staff_id: partner.staffId,
    customer_id: customerIds.zhangli,
    tarvo_id: '',
    imageList: '',
    interactive_results: 2,
    next_interaction_time: after('2d').slice(0, 10),
    content: '喜欢',
  })
  await ask(partner, 'POST /product_evaluation_record/save_product_evaluation_record', {
    task_processing_center_id: '',
    product_id: '1',
    product_name: '脐橙',
    evaluation_score: 5,
    product_review: 1,
    product_review_desc: '甜',
    image_url: '/files/upFiles/a.png',
  })
  // Any goods of the shop will do, so there is no condition; an empty table would throw here.
  await ask(partner, 'POST /wxdistribution/again/copy', {
    product_id: db.one<{ spec_id: string }>('SELECT spec_id FROM shop_goods')!.spec_id,
    type: 1,
  })
  await ask(partner, 'POST /customer/service/public/add_moment_task', {
    popular_science_id: '1',
    user_id: partner.id,
    id: idOf('processing_cards WHERE user_id = ? AND complete_status = 0', partner.id),
  })
  // The id sent is that of the goods with a 1 put behind it: goods 42 would be sent as 421. Only
  // goods whose activities hold a `zeroInfo` with an id are looked for.
  await ask(partner, 'POST /qelapi/zero/sharaSaveRule', {
    zero_id: `${idOf("commission_goods WHERE json_extract(activities, '$.zeroInfo.id') IS NOT NULL")}1`,
    qel_service_customer_id: '',
  })
  await ask(supervisor, 'POST /tarvoPartner/public/momentsMaterials/shareToMoments', {
    id: idOf('moments_materials'),
    user_id: supervisor.id,
  })
  await ask(partner, 'POST /boss/member/openMembership', {
    id: idOf('boss_teams WHERE leader_id = ?', partner.id),
    user_id: partner.id,
    type: 1,
    product_name: 'BOSS会员',
    payment_amount: '99',
    payType: 1,
    intention_key: newIntention(),
  })

  // Compared with an empty list rather than by length, so a failure prints each endpoint with its
  // answer.
  expect(refused).toEqual([])
})
