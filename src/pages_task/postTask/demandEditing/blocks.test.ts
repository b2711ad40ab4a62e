/*
 * Feeds edited parts of a task to the problem check of their block and compares the first
 * complaint, then checks what changesOf adds to the task. The order of complaints matters, since
 * only one is returned.
 */
import { expect, test } from 'vitest'
import type { TaskForm } from '@contract/tasks/tasks'
import type { Requirement } from '@/subjects/tasks/wizard/requirements'
import { blocks, changesOf, newStep } from './blocks'

const announcement = (fields: object) => ({ announcement_requires_conrtent: fields }) as TaskForm
const goods = { commodity: '秋茶礼盒', commodity_id: '4' }

// Manufacture index 0 has to count as an answer, so that row complains about the goods instead.
// Only index 1 does without goods, and a link of one blank is as good as none.
test.each<[title: Requirement, edited: TaskForm, problem: string | undefined]>([
  [
    '工作步骤',
    {
      task_requirements_content: [
        { ...newStep(), content: '到店' },
        { ...newStep(), content: ' \n' },
      ],
    },
    '步骤需求不能为空',
  ],
  ['反馈要求', { feedback_requirements_content: [] }, undefined],
  ['推广要求', { promotion_requirements_content: goods } as TaskForm, '工作素材不能为空!'],
  ['分销要求', { distribution_platform_content: { platform: '抖音' } } as TaskForm, '请输入店铺名称'],
  ['官宣要求', announcement({ product_link: '口令' }), '请选择是否需要用户自己制作作品'],
  ['官宣要求', announcement({ manufacture_index: 0, product_link: '口令' }), '请选择分享的商品'],
  ['官宣要求', announcement({ manufacture_index: 2, product_link: '口令' }), '请选择分享的商品'],
  ['官宣要求', announcement({ manufacture_index: 1, product_link: ' ' }), '请输入链接或口令'],
  ['官宣要求', announcement({ manufacture_index: 1, product_link: '口令' }), undefined],
])('%s of %o is answered with %s', (title, edited, problem) => {
  // Steps without a problem give false, the other blocks undefined; both mean that the edit is
  // accepted.
  expect(blocks[title].problem(edited) || undefined).toBe(problem)
})

test('the task names the material that a requirement has chosen', () => {
  expect(changesOf(announcement({ ...goods, manufacture_index: 0 }))).toMatchObject({
    material_library_id: '4',
    do_users_need_to_create: 0,
  })
  // An edit without promotion or announcement gains no further keys.
  expect(changesOf({ task_requirements_content: [] })).toEqual({ task_requirements_content: [] })
})
