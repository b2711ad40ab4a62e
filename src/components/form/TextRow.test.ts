// @vitest-environment happy-dom
import { createApp, h, ref } from 'vue'
import { expect, it } from 'vitest'
import TextRow from './TextRow.vue'

it.each([
  ['abc6214 8501-0203 0407', '6214850102030407'],
  ['1234 5678 9012 3456 7890', '1234567890123456789'],
])('keeps of a pasted number its digits, as many as there can be: %s', (pasted, kept) => {
  const number = ref('')
  const box = document.createElement('div')
  const fill = (typed: unknown) => void (number.value = `${typed as string}`)
  createApp(() => h(TextRow, { label: '银行卡号', digits: true, max: 19, modelValue: number.value, 'onUpdate:modelValue': fill })).mount(box)
  const field = box.querySelector('input')!
  expect(field.maxLength).toBeLessThan(0)
  field.value = pasted
  field.dispatchEvent(new Event('input'))
  expect(number.value).toBe(kept)
})
