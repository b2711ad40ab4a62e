// @vitest-environment happy-dom
import { createApp, h, nextTick, ref } from 'vue'
import { expect, it } from 'vitest'
import StarField from './StarField.vue'

it('stars have names, can be given with the keyboard, and only the given one is called chosen', async () => {
  const stars = ref<number | undefined>(5)
  const box = document.createElement('div')
  // Writes the value back as a page would; otherwise the field would be redrawn with 5 stars.
  const give = (value?: number) => void (stars.value = value)
  const field = () => h(StarField, { modelValue: stars.value, label: '沟通', 'onUpdate:modelValue': give })
  createApp({ render: field }).mount(box)
  // Collects every checked star, so the test would also notice if the stars below the given one
  // were marked.
  const chosen = () => [...box.querySelectorAll('[aria-checked=true]')].map((star) => star.getAttribute('aria-label'))
  expect(chosen()).toEqual(['5星'])
  // The event bubbles, so it also reaches a listener on an element around the star.
  box.querySelector('[aria-label="3星"]')!.dispatchEvent(new KeyboardEvent('keydown', { key: ' ', bubbles: true }))
  await nextTick()
  expect([stars.value, chosen()]).toEqual([3, ['3星']])
})
