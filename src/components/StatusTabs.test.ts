// @vitest-environment happy-dom
import { createApp, h, type Component } from 'vue'
import { expect, it } from 'vitest'
import ChoiceChips from './ChoiceChips.vue'
import StatusTabs from './StatusTabs.vue'

/**
 * The only choice is also the chosen one, so the first button found is the one to tap again.
 */
const choices = [{ value: 1, text: '全部' }]

it.each<[string, Component]>([
  ['tab', StatusTabs],
  ['chip', ChoiceChips],
])('a tap on the %s that is chosen already is told, so that its page loads anew', (_, component) => {
  const told: number[] = []
  const box = document.createElement('div')
  const tell = (value: number) => void told.push(value)
  // The list is passed under both names, so that one mount serves either component.
  createApp(() => h(component, { modelValue: 1, tabs: choices, choices, 'onUpdate:modelValue': tell })).mount(box)
  box.querySelector('button')!.click()
  expect(told).toEqual([1])
})
