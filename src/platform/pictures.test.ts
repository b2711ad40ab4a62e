import { expect, it } from 'vitest'
import { provideLocalFiles, type LocalFile } from './localFiles'
import { problemWithPhoto } from './pictures'

it.each([
  ['image/png', true, true, true],
  ['image/png', false, false, false],
  ['', true, true, true],
  ['', true, false, false],
  ['application/pdf', true, false, false],
  ['application/pdf', false, false, true],
  // Browsers draw it where it was picked, and nowhere else.
  ['image/svg+xml', true, true, false],
])('a file of the kind "%s", where a picture is needed: %s, that opens: %s, can go up: %s', async (...given) => {
  const [type, needed, opens, isFine] = given
  provideLocalFiles({
    imageInfo: async () => (opens ? { path: '', width: 1, height: 1 } : Promise.reject(new Error())),
  })
  expect(!(await problemWithPhoto({ type, path: 'blob:1' } as LocalFile, needed))).toBe(isFine)
})
