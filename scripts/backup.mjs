import { closeSync, existsSync, fsyncSync, openSync, renameSync, rmSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import Driver from 'libsql'
import { fail, root } from './prepare.mjs'

/** Writes the whole database into one file, while the app runs and people pay. It only reads what it copies. */
const folder = resolve(root, process.env.DATA_DIR || '.data')
const database = join(folder, 'tarvo.db')
const [given] = process.argv.slice(2)
if (!given) fail('Name the file to write: npm run backup -- FILE')
// npm has changed the folder.
const file = resolve(process.env.INIT_CWD ?? '.', given)
const unfinished = `${file}.unfinished`
// Only whoever takes it reads it.
process.umask(0o077)

if (!existsSync(database)) fail(`There is no database in ${folder}. DATA_DIR says where it is.`)
if (existsSync(file)) fail(`${file} is there already, and was left as it is.`)
try {
  rmSync(unfinished, { force: true })
  new Driver(`${pathToFileURL(database)}?mode=ro`).prepare('VACUUM INTO ?').run(unfinished)
  // What has its name is whole, and on the disk.
  const written = openSync(unfinished, 'r+')
  fsyncSync(written)
  closeSync(written)
  renameSync(unfinished, file)
} catch (error) {
  rmSync(unfinished, { force: true })
  fail(`The backup ${file} could not be written (${error.message}).`)
}
console.log(`The database is in ${file}. To it belong the folder ${join(folder, 'files')} and the SECRETS_KEY.`)
