import { Worker } from 'node:worker_threads'
import type { Reply } from '../core/beside'
import { Refusal } from '../core/refuse'
import { works } from '.'

/**
 * The process in which long work is done. Pictures and buffers don't count as the memory of scripts, and a busy
 * process looks after nothing: a thread does.
 */
const watch = `
  const parent = process.ppid
  setInterval(() => {
    if (process.memoryUsage.rss() > 1024 ** 3 || process.ppid !== parent) process.kill(process.pid, 'SIGKILL')
  }, 50)`
new Worker(watch, { eval: true, execArgv: [] })

/** Whoever has asked may be gone. */
const reply = (what: Reply | 'ready') =>
  process.send!(what, undefined, undefined, (error) => void (error && process.exit()))

process.on('message', async ({ name, sent }: { name: keyof typeof works; sent: never }) => {
  try {
    reply({ result: await (works[name] as (...given: never[]) => unknown)(...(sent as never[])) })
  } catch (error) {
    reply(error instanceof Refusal ? { refusal: [error.message, error.code] } : { error })
  }
})
process.on('disconnect', () => process.exit())
reply('ready')
