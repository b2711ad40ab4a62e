import { spawn } from 'node:child_process'
import { build, install, root } from './prepare.mjs'

install()
build()

/** Whatever ends it sooner keeps it from starting at all, and would do so again. */
const leastRun = 10_000

function start() {
  const started = Date.now()
  const backend = spawn(process.execPath, ['--import', 'tsx', 'backend/main.ts'], { cwd: root, stdio: 'inherit' })
  let stopping = false
  const stop = (signal) => {
    stopping = true
    backend.kill(signal)
  }
  process.on('SIGINT', stop).on('SIGTERM', stop)
  backend.once('exit', (status) => {
    process.off('SIGINT', stop).off('SIGTERM', stop)
    if (stopping || status === 0 || Date.now() - started < leastRun) process.exit(status ?? (stopping ? 0 : 1))
    console.error('The back end has ended unexpectedly. It starts again.')
    start()
  })
}
start()
