import { chmodSync, closeSync, openSync, readdirSync } from 'node:fs'
import { join } from 'node:path'

/** What people entrust to the app is for no other user of the machine. Where a disk knows no modes, it starts all the same. */
function attempt(change: () => void) {
  try {
    change()
  } catch {
    // Whatever can't be written to at all is told by whoever needs it.
  }
}

export const keepFolderToOwner = (folder: string) => attempt(() => chmodSync(folder, 0o700))

/** The database with its log, and copies of it that lie beside it. The log takes the mode of the database. */
export function keepDatabaseToOwner(folder: string, name: string) {
  attempt(() => closeSync(openSync(join(folder, name), 'a', 0o600)))
  for (const one of readdirSync(folder)) if (one.startsWith(name)) attempt(() => chmodSync(join(folder, one), 0o600))
}
