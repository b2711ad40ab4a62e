import { appendFileSync, existsSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { TestProject } from 'vitest/node'
import { contractSchema, rowsOf } from './contractSchema'

/**
 * Endpoints whose answer no test can hold against the contract, and why. `npm run unit` fails for any other that no
 * test has asked with success: a field that its answer lacks would be found by the first user.
 */
const excused = new Set([
  // Answers a file, not an envelope.
  'GET /task/capital/billExcelExport',
  // No table names an outside address yet.
  'POST /application/externalApi',
])

const seen = new Set<string>()
/** Notes for the whole run what this process has held against the contract. */
export function note(name: string) {
  const folder = process.env.ANSWERED_IN
  if (!folder || seen.has(name)) return
  seen.add(name)
  appendFileSync(join(folder, `${process.pid}`), `${name}\n`)
}

/** Each project of the run begins so; the first one that ends looks. */
export function setup({ vitest }: TestProject) {
  const folder = (process.env.ANSWERED_IN ??= mkdtempSync(join(tmpdir(), 'tarvo-answered-')))
  return async () => {
    if (!existsSync(folder)) return
    const answered = new Set(
      readdirSync(folder).flatMap((file) => readFileSync(join(folder, file), 'utf8').split('\n')),
    )
    rmSync(folder, { recursive: true })
    delete process.env.ANSWERED_IN
    const ran = new Set(vitest.state.getFiles().map(({ filepath }) => filepath))
    const backend = join(import.meta.dirname, '..')
    const files = readdirSync(backend, { recursive: true, encoding: 'utf8' }).filter((file) =>
      file.endsWith('.test.ts'),
    )
    if (!files.every((file) => ran.has(join(backend, file)))) return
    const names = Object.keys((await contractSchema()).properties ?? {}).filter((name) => !name.startsWith(rowsOf('')))
    const missing = names.filter((name) => !answered.has(name) && !excused.has(name))
    if (!missing.length) return
    console.error(
      `No test has had an answer from these endpoints; backend/answers.test.ts is a place for it:\n${missing.join('\n')}`,
    )
    process.exitCode = 1
  }
}
