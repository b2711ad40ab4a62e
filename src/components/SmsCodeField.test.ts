// @vitest-environment happy-dom
import { createApp, h, nextTick, reactive } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import SmsCodeField from './SmsCodeField.vue'

// The fake clock moves `Date` as well as the timers, so time also passes while no field is
// mounted.
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function open(phone: string, send: () => Promise<{ success: boolean } | false>) {
  const props = reactive({ phone, smsmode: 2, send, modelValue: '' })
  const box = document.createElement('div')
  const app = createApp(() => h(SmsCodeField, props))
  app.mount(box)
  const button = box.querySelector('button')!
  return {
    props,
    leave: () => app.unmount(),
    label: () => button.textContent?.trim(),
    async ask() {
      button.click()
      // Moves the clock by nothing, but lets the promise of `send` settle and the label be
      // redrawn.
      await vi.advanceTimersByTimeAsync(0)
    },
  }
}

it('counts a minute only after a code was sent, and remembers it for that number', async () => {
  const answers = [false, { success: false }, { success: true }] as const
  let asked = 0
  const send = async () => answers[asked++]!
  const page = open('13800000001', send)
  await page.ask()
  await page.ask()
  // Neither `false` nor an unsuccessful answer starts the count, so the second tap could ask
  // again.
  expect([page.label(), asked]).toEqual(['获取验证码', 2])
  await page.ask()
  await page.ask()
  // The third answer starts the count. The fourth tap sends nothing, so `asked` stays at 3.
  expect([page.label(), asked]).toEqual(['60秒后发送', 3])
  page.leave()

  await vi.advanceTimersByTimeAsync(20_000)
  const again = open('13800000001', send)
  // 20 of the 60 seconds went by while the field was gone, which leaves 40.
  expect(again.label()).toBe('40秒后发送')
  again.props.phone = '13800000009'
  await nextTick()
  expect(again.label()).toBe('获取验证码')
  again.props.phone = '13800000001'
  await vi.advanceTimersByTimeAsync(40_000)
  // 20 and 40 seconds make the full minute, so this number may ask again.
  expect(again.label()).toBe('获取验证码')
})
