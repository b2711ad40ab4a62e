import { spawnSync } from 'node:child_process'
import {
  accessSync,
  constants,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  statfsSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import { basename, dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'

export const root = dirname(dirname(fileURLToPath(import.meta.url)))
const inRoot = (...path) => join(root, ...path)

export function fail(line) {
  console.error(line)
  process.exit(1)
}

/** Runs a command in the project's folder and ends with it when it fails. */
export function run(command, args, options = {}) {
  const { status, signal, error } = spawnSync(command, args, { cwd: root, stdio: 'inherit', ...options })
  if (error) fail(`${command} could not be started: ${error.message}`)
  if (signal) fail(`${basename(command)} was killed (${signal}). Most often the memory of the machine has run out.`)
  if (status !== 0) process.exit(status)
}

const lock = inRoot('.cache', 'preparing')
const longestWork = 600_000

function isLocked() {
  try {
    process.kill(Number(readFileSync(lock, 'utf8')), 0)
    return statSync(lock).mtimeMs > Date.now() - longestWork
  } catch (error) {
    return error.code === 'EPERM'
  }
}

/** The built app takes so many MB. */
const leastRoom = 20

function needFolder(path) {
  try {
    mkdirSync(path, { recursive: true })
    accessSync(path, constants.W_OK)
  } catch (error) {
    fail(`The folder ${path} can't be written to (${error.message}).`)
  }
  const { bavail, bsize } = statfsSync(path)
  const room = Math.floor((bavail * bsize) / 1024 / 1024)
  if (room < leastRoom) fail(`The disk with ${path} is full: ${room} MB are left, and ${leastRoom} are needed.`)
}

/**
 * Does the work, which writes into these folders, unless it is done. Two commands at once would do it over each other,
 * so the later one waits.
 */
function ensure(isDone, folders, work) {
  if (isDone()) return
  for (const path of [dirname(lock), ...folders.map((name) => inRoot(name))]) needFolder(path)
  for (;;) {
    try {
      writeFileSync(lock, `${process.pid}`, { flag: 'wx' })
      break
    } catch (error) {
      if (error.code !== 'EEXIST') fail(`The folder ${dirname(lock)} can't be written to (${error.message}).`)
      if (isLocked()) Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 250)
      else rmSync(lock, { force: true })
    }
  }
  const open = () => rmSync(lock, { force: true })
  process.once('exit', open)
  if (!isDone()) work()
  process.off('exit', open)
  open()
}

const bin = (name) => inRoot('node_modules', '.bin', process.platform === 'win32' ? `${name}.cmd` : name)
export const runTool = (name, args, options) =>
  run(bin(name), args, { shell: process.platform === 'win32', ...options })

/** Whether what npm has noted in node_modules is what the lock file asks for. */
function isInstalled() {
  const read = (...path) => JSON.parse(readFileSync(inRoot(...path), 'utf8')).packages
  try {
    const there = read('node_modules', '.package-lock.json')
    return Object.entries(read('package-lock.json')).every(
      ([path, { version, optional }]) => !path || optional || there[path]?.version === version,
    )
  } catch {
    return false
  }
}

export function install() {
  const [major, minor] = process.versions.node.split('.').map(Number)
  if (major < 20 || (major === 20 && minor < 19)) {
    fail(`Node.js 20.19 or newer is needed; this is ${process.versions.node}.`)
  }
  ensure(isInstalled, ['node_modules'], () => {
    console.log('Installing packages …')
    run('npm', ['ci', '--include=dev', '--loglevel=error'], { shell: process.platform === 'win32' })
  })
}

function newest(path) {
  const entry = statSync(path)
  if (!entry.isDirectory()) return entry.mtimeMs
  return Math.max(entry.mtimeMs, ...readdirSync(path).map((name) => newest(join(path, name))))
}

const sources = ['src', 'contract', 'public', 'index.html', 'vite.config.ts', 'package-lock.json', 'scripts']

function isBuilt() {
  const built = inRoot('dist', 'index.html')
  return existsSync(built) && statSync(built).mtimeMs > Math.max(...sources.map((name) => newest(inRoot(name))))
}

/** Builds the app when something it is made of is newer than the last build. */
export function build() {
  ensure(isBuilt, ['node_modules', 'dist'], () => {
    console.log('Building the app …')
    // Vitest has set another one, and would get an app that checks itself.
    const env = { ...process.env, NODE_ENV: 'production' }
    runTool('vite', ['build', '--logLevel', 'warn'], { env })
  })
}

/** Where Chromium is: the browser that the tests drive. */
export function findChromium() {
  const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']
  if (process.env.CHROMIUM) return process.env.CHROMIUM
  for (const folder of (process.env.PATH ?? '').split(process.platform === 'win32' ? ';' : ':')) {
    const found = names.map((name) => join(folder, name)).find(existsSync)
    if (found) return found
  }
  return undefined
}

/** On Debian, root gets Chromium (and a Chinese font) installed; elsewhere one line says what is missing. */
export function needChromium() {
  const found = findChromium()
  if (found) return found
  if (process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')) {
    console.log('Installing Chromium …')
    const quiet = { stdio: ['ignore', 'ignore', 'inherit'], env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } }
    run('apt-get', ['update', '-qq'], quiet)
    run('apt-get', ['install', '-y', '-qq', '--no-install-recommends', 'chromium', 'fonts-noto-cjk'], quiet)
  }
  return findChromium() ?? fail('The tests need Chromium: install it, or set CHROMIUM to the path of the program.')
}
