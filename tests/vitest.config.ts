import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'

const folder = (path: string) => fileURLToPath(new URL(path, import.meta.url))

export default defineConfig({
  root: folder('.'),
  resolve: { alias: { '@': folder('../src'), '@contract': folder('../contract') } },
  test: {
    include: ['**/*.test.ts'],
    setupFiles: '../scripts/testClock.mjs',
    globalSetup: ['./setup.mjs', '../backend/testing/contractSchema.ts'],
    // The longest journey takes 40 s where it is alone on the machine.
    testTimeout: 120_000,
    hookTimeout: 60_000,
    // What is awaited of a page may take as long as any of its steps; a second is short on a busy machine.
    expect: { poll: { timeout: 10_000 } },
    maxWorkers: 4,
    // Where many programs share a machine, a browser can be late once; a fault is there the second time too.
    retry: process.env.CI ? 1 : 0,
  },
})
