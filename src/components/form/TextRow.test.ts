// @vitest-environment happy-dom
import { createApp, h, ref } from 'vue'
import { expect, it } from 'vitest'
import TextRow from './TextRow.vue'

// With `max` at 19, the 20 digits of the second case lose their last one, and 'wx_' leaves room
// for 16 digits.
it.each([
  [{ digits: true }, 'abc6214 8501-0203 0407', '6214850102030407'],
  [{ digits: true }, '1234 5678 9012 3456 7890', '1234567890123456789'],
  [{ phone: true }, '+86 139 0000 1234', '13900001234'],
  [{ without: /[^\u4e00-\u9fa5]/g }, '林 Lin 一', '林一'],
  [{ solid: true }, ' wx_ 1234 5678 9012 3456 7890', 'wx_1234567890123456'],
])('keeps of what is pasted that which counts, as much as there can be: %j %s', (kind, pasted, kept) => {
  const number = ref('')
  const box = document.createElement('div')
  const fill = (typed: unknown) => void (number.value = `${typed as string}`)
  createApp(() =>
    h(TextRow, { label: '号码', ...kind, max: 19, modelValue: number.value, 'onUpdate:modelValue': fill }),
  ).mount(box)
  const field = box.querySelector('input')!
  // No `maxlength` on the input: it would cut the raw paste first, and the 22 characters of the
  // first case would lose digits to spaces and letters.
  expect(field.maxLength).toBeLessThan(0)
  field.value = pasted
  field.dispatchEvent(new Event('input'))
  // The input itself must show the cleaned text too.
  expect([number.value, field.value]).toEqual([kept, kept])
})
