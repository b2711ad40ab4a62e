import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'

/** Runs every module below a folder once, so that a new one needs no line in a list that everybody edits. */
export async function importAll(folder: string) {
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' }).sort()
  for (const file of files) {
    if (file.endsWith('.ts') && !file.endsWith('.test.ts') && file !== 'index.ts')
      await import(pathToFileURL(join(folder, file)).href)
  }
}
