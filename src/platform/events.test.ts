/*
 * Checks the event hub on one event name: whom an emit reaches, what a throwing listener does to
 * the others, and how the end of a Vue scope ends a subscription.
 */
import { effectScope } from 'vue'
import { afterEach, expect, test, vi } from 'vitest'
import { emit, off, on, once } from './events'

// The hub's table outlives a test. Without this the broken listener, which nobody stops, would
// still throw in the next one.
afterEach(() => off('noScroll'))

test('listeners hear until they stop, once-listeners one time, and one that fails disturbs nobody', () => {
  const heard: string[] = []
  const complaints = vi.spyOn(console, 'error').mockImplementation(() => {})
  on('noScroll', () => {
    throw new Error('broken listener')
  })
  const stop = on('noScroll', (may) => heard.push(`always ${may}`))
  once('noScroll', (may) => heard.push(`once ${may}`))
  emit('noScroll', false)
  emit('noScroll', true)
  stop()
  emit('noScroll', false)
  expect(heard).toEqual(['always false', 'once false', 'always true'])
  // The broken listener stays subscribed and throws at each of the three emits.
  expect(complaints).toHaveBeenCalledTimes(3)
})

test('a listener made while a component is set up ends with it', () => {
  const heard = vi.fn()
  const component = effectScope()
  component.run(() => on('noScroll', heard))
  component.stop()
  emit('noScroll', true)
  expect(heard).not.toHaveBeenCalled()
})
