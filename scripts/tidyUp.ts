import { afterAll, vi } from 'vitest'

/** The next test file in the same process finds the clock running and nothing replaced. */
afterAll(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.unstubAllEnvs()
})
