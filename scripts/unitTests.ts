import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { TestProjectInlineConfiguration } from 'vitest/config'

const folders = ['src', 'contract', 'backend', 'scripts']

/** Replaces modules, draws in a document, or adds to the back end: the next file would find it changed. */
const leavesTraces =
  /\bvi\.(mock|resetModules)\(|\bawait import\(|@vitest-environment|\b(endpoint|schema|asTimePasses)\(/

/** Loading the back end takes longer than most tests, so files share it; one that leaves traces runs on its own. */
export function unitTests(root: string): TestProjectInlineConfiguration[] {
  const files = folders.flatMap((folder) =>
    readdirSync(join(root, folder), { recursive: true, encoding: 'utf8' }).map((file) => join(folder, file)),
  )
  const alone = files.filter(
    (file) => file.endsWith('.test.ts') && leavesTraces.test(readFileSync(join(root, file), 'utf8')),
  )
  const together = { include: [`{${folders}}/**/*.test.ts`], exclude: alone, setupFiles: './scripts/tidyUp.ts' }
  return [
    { extends: true, test: { name: 'alone', include: alone } },
    { extends: true, test: { name: 'together', isolate: false, ...together } },
  ]
}
