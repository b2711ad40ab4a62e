/*
 * Checks the money of a task and the conditions that stop it, each as a table of cases. The budget
 * cases run a partial form through `taskBudget`, which adds the pay of one seat to its
 * interactions and multiplies by the seats. The condition cases change a few fields of one form
 * that passes and look at the first problem only.
 */
import { expect, test } from 'vitest'
import { giftPart, taskBudget } from './budget'
import { conditionsChecks, firstOf } from './checks'
import type { TaskForm } from './tasks'

/**
 * Builds the JSON text that `settlement_amount_json` holds. Prices and quantities stay texts, so
 * an empty one can stand for a field left blank.
 */
const interactions = (...items: [rule: number, unit_price: string, quantity: string][]) =>
  JSON.stringify(items.map(([settlement_rules, unit_price, quantity]) => ({ settlement_rules, unit_price, quantity })))

/**
 * Worth 10 yuan a seat: 100 times 0.1.
 */
const likes = interactions([1, '0.1', '100'])

// Interactions are added per seat before multiplying: published work at 1 yuan with likes gives (1
// + 10) × 2 = 22. Fractions of a cent are cut only from the sum: 101 × 0.005 yuan is 50.5 cents,
// so 50 are added to the 1 yuan.
test.each<[what: string, yuan: number, task: TaskForm]>([
  ['a fixed pay', 60, { minimum_wage: '20', maximum_salary: '900', employed_num: 3 }],
  ['a range, at its upper end', 90.3, { salary_type: 1, minimum_wage: '20', maximum_salary: '30.10', employed_num: 3 }],
  [
    'published work, with likes',
    22,
    { task_type: 12, minimum_wage: '1', employed_num: 2, settlement_amount_json: likes },
  ],
  [
    'interactions that this work can’t have',
    2,
    { task_type: 2, minimum_wage: '1', employed_num: 2, settlement_amount_json: likes },
  ],
  [
    'prices below a cent',
    1.5,
    { task_type: 12, minimum_wage: '1', employed_num: 1, settlement_amount_json: interactions([3, '0.005', '101']) },
  ],
  [
    'work shared to WeChat, for interactions only',
    10,
    { task_type: 13, share_wexin: 1, minimum_wage: '5', employed_num: 1, settlement_amount_json: likes },
  ],
  [
    'the platform’s fifth task, whatever pay was typed before',
    10,
    {
      is_level_system_task: 1,
      novice_task_number: 5,
      salary_type: 1,
      maximum_salary: '80',
      employed_num: 1,
      settlement_amount_json: likes,
    },
  ],
  ['amounts that fractions spoil', 59.97, { minimum_wage: '19.99', employed_num: 3 }],
  ['nothing that can be read', 0, { minimum_wage: 'viel', employed_num: 3, settlement_amount_json: '{' }],
])('the budget of %s is %d yuan', (_what, yuan, task) => {
  // `taskBudget` answers in cents. Rounding belongs to the expected side alone, where yuan times
  // 100 can miss a whole number by a fraction.
  expect(taskBudget(task)).toBe(Math.round(yuan * 100))
})

// In cents: a tenth of 300 yuan caps the 40 available at 30, while 5 are used up whole. A tenth of
// 9 cents is less than one cent and gives 0.
test('gift money pays a tenth at most', () => {
  expect([giftPart(300_00, 40_00), giftPart(300_00, 5_00), giftPart(300_00, 0), giftPart(9, 40_00)]).toEqual([
    30_00, 5_00, 0, 0,
  ])
})

/**
 * Fixed, so that the days below keep their distance from it. Sign-up began two days earlier, which
 * passes because `picked` is left out.
 */
const today = '2030-05-10'
const sound: TaskForm = {
  task_type: 2,
  employed_num: 3,
  task_level: 0,
  estimated_time: 2,
  expected_time_unit: '天',
  minimum_wage: '20',
  start_date: '2030-05-08',
  end_date: '2030-05-12',
  work_start_date: '2030-05-08',
  work_end_date: '2030-05-20',
}

test.each<[problem: string | undefined, changes: TaskForm]>([
  [undefined, {}],
  ['录用人数不能为空', { employed_num: 0 }],
  ['只能录用10人', { task_type: 11, employed_num: 11 }],
  ['未使用的组合数量为:2', { task_type: 12, material_library_id: '1', do_users_need_to_create: 0 }],
  [undefined, { task_type: 12, material_library_id: '1', do_users_need_to_create: 2 }],
  ['分享链接不能为空', { task_type: 13, share_wexin: 1 }],
  ['最高薪资不能小于最低薪资', { salary_type: 1, maximum_salary: '10' }],
  ['最低薪资不能为0', { minimum_wage: '' }],
  ['请输入点赞数量', { task_type: 12, settlement_amount_json: interactions([1, '0.1', '']) }],
  // What the merchant can't see any more can't stop them.
  [undefined, { settlement_amount_json: interactions([1, '0.1', '']) }],
  ['报名结束日期不能小于今天', { end_date: '2030-05-09' }],
  ['不能大于工作有效结束时间', { work_end_date: '2030-05-11' }],
])('a task is stopped by "%s" %o', (problem, changes) => {
  // Two free combinations are fewer than the three seats of `sound`, so the material case fails
  // only while `do_users_need_to_create` is 0.
  const found = firstOf(conditionsChecks({ ...sound, ...changes }, { today, isMember: false, freeCombinations: 2 }))
  if (problem) expect(found).toContain(problem)
  else expect(found).toBeUndefined()
})
