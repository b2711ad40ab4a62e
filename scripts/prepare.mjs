import { execFileSync, spawnSync } from 'node:child_process'
import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'

export const root = dirname(dirname(fileURLToPath(import.meta.url)))
const inRoot = (...path) => join(root, ...path)

export function fail(line) {
  console.error(line)
  process.exit(1)
}

/** Runs a command in the project's folder and ends with it when it fails. */
export function run(command, args, options = {}) {
  const { status, error } = spawnSync(command, args, { cwd: root, stdio: 'inherit', ...options })
  if (error) fail(`${command} could not be started: ${error.message}`)
  if (status) process.exit(status)
}

const bin = (name) => inRoot('node_modules', '.bin', process.platform === 'win32' ? `${name}.cmd` : name)
export const runTool = (name, ...args) => run(bin(name), args, { shell: process.platform === 'win32' })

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
  if (isInstalled()) return
  console.log('Installing packages …')
  run('npm', ['ci', '--no-fund', '--no-audit', '--loglevel=error'], { shell: process.platform === 'win32' })
}

function newest(path) {
  const entry = statSync(path)
  if (!entry.isDirectory()) return entry.mtimeMs
  return Math.max(entry.mtimeMs, ...readdirSync(path).map((name) => newest(join(path, name))))
}

const sources = ['src', 'contract', 'public', 'index.html', 'vite.config.ts', 'package-lock.json', 'scripts']

/** Builds the app when something it is made of is newer than the last build. */
export function build() {
  const built = inRoot('dist', 'index.html')
  if (existsSync(built) && statSync(built).mtimeMs > Math.max(...sources.map((name) => newest(inRoot(name))))) return
  console.log('Building the app …')
  runTool('vite', 'build', '--logLevel', 'warn')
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
    execFileSync('apt-get', ['update', '-qq'], { stdio: 'ignore' })
    run('apt-get', ['install', '-y', '-qq', '--no-install-recommends', 'chromium', 'fonts-noto-cjk'], {
      stdio: ['ignore', 'ignore', 'inherit'],
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    })
  }
  return findChromium() ?? fail('The tests need Chromium: install it, or set CHROMIUM to the path of the program.')
}
