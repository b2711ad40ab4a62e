import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import Driver from 'libsql'
import { StartProblem } from './startProblem'

/**
 * One back end at a time works on a folder: two would each have a clock and a memory of their own. The lock is that of
 * a database file, which the system takes back however its holder ends.
 */
export function holdFolder(folder: string, port: number) {
  const holder = join(folder, 'holder')
  const lock = new Driver(join(folder, 'lock'))
  try {
    // Whoever restarts the back end may be quicker than the former one's end.
    lock.exec('PRAGMA busy_timeout = 3000; BEGIN EXCLUSIVE')
  } catch (error) {
    lock.close()
    if ((error as { code?: string }).code !== 'SQLITE_BUSY') throw error
    const who = existsSync(holder) ? ` (${readFileSync(holder, 'utf8')})` : ''
    throw new StartProblem(
      `Another back end works on the data in ${folder}${who}. Stop it, or choose another folder with DATA_DIR.`,
    )
  }
  writeFileSync(holder, `process ${process.pid}, port ${port}`)
  return () => void lock.close()
}
