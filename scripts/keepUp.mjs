import { spawn } from 'node:child_process'

const [firstWait, longestWait] = [1000, 60_000]

/**
 * Runs the back end, which sends a message once it answers. One that was up and has ended comes back, later each time
 * until it lasts. One that can't start at all has said why, and would do so again: then this process ends as well.
 */
export function keepUp(args, options) {
  let wasUp = false
  let wait = firstWait

  function start() {
    const started = Date.now()
    const backend = spawn(process.execPath, args, { ...options, stdio: ['inherit', 'inherit', 'inherit', 'ipc'] })
    let stopping = false
    const stop = (signal) => {
      stopping = true
      backend.kill(signal)
    }
    process.on('SIGINT', stop).on('SIGTERM', stop)
    backend.once('message', () => (wasUp = true))
    backend.once('exit', (status) => {
      process.off('SIGINT', stop).off('SIGTERM', stop)
      if (stopping || status === 0 || !wasUp) process.exit(status ?? (stopping ? 0 : 1))
      if (Date.now() - started > longestWait) wait = firstWait
      console.error(`The back end has ended unexpectedly. It starts again in ${wait / 1000} s.`)
      setTimeout(start, wait)
      wait = Math.min(wait * 2, longestWait)
    })
  }
  start()
}
