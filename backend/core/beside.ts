import { fork, type ChildProcess } from 'node:child_process'
import { join } from 'node:path'
import type { works } from '../beside'
import { Refusal, refuse } from './refuse'
import { turns } from './turns'

type Works = typeof works

const mostHelpers = 3
const mostWaiting = 60
/**
 * Everybody's photos pass here, and are done at once. One helper is always theirs: a few crafted pictures of one user
 * would have them wait for minutes otherwise.
 */
const quick: keyof Works = 'forgetPosition'
/** Pages ask for one at a time. */
const slowOnes = turns(mostHelpers - 1, 5, '您还有文件正在处理，请稍后再试。')
const longestWork = 10_000

const tooMuch = () => new Refusal('文件太大或太复杂，无法处理，请换一个再试。', 503)

interface Job {
  name: string
  sent: unknown[]
  resolve: (result: never) => void
  reject: (problem: unknown) => void
}

export type Reply = { result: unknown } | { refusal: [message: string, code: number] } | { error: unknown }

const waiting: Job[] = []
const idle: ChildProcess[] = []
let helpers = 0

/** The helpers don't keep the back end from ending, and end with it. */
function startHelper() {
  helpers++
  const helper = fork(join(import.meta.dirname, '../beside/helper.ts'), {
    execArgv: ['--import', 'tsx', '--max-old-space-size=512'],
    serialization: 'advanced',
  })
  helper.unref()
  helper.channel?.unref()
  let isReady = false
  helper.once('message', () => {
    isReady = true
    rest(helper)
  })
  const gone = (reason: unknown) => {
    helpers--
    if (idle.includes(helper)) idle.splice(idle.indexOf(helper), 1)
    // Where none can start, nobody waits for ever.
    if (!isReady) {
      console.error('No process for long work could be started:', reason)
      waiting.splice(0).forEach(({ reject }) => reject(new Refusal('系统繁忙，请稍后再试。', 503)))
    }
    next()
  }
  helper.once('exit', gone)
  helper.once('error', (error) => {
    helper.off('exit', gone)
    gone(error)
  })
}

function rest(helper: ChildProcess) {
  idle.push(helper)
  next()
}

function next() {
  if (!waiting.length) return
  const helper = idle.pop()
  if (helper) give(helper, waiting.shift()!)
  else if (helpers < mostHelpers) startHelper()
}

function give(helper: ChildProcess, { name, sent, resolve, reject }: Job) {
  const limit = setTimeout(() => helper.kill('SIGKILL'), longestWork)
  const ended = () => {
    clearTimeout(limit)
    console.error(`"${name}" took too long or too much memory, and was ended.`)
    reject(tooMuch())
    next()
  }
  helper.once('exit', ended)
  helper.once('message', (reply: Reply) => {
    clearTimeout(limit)
    helper.off('exit', ended)
    if ('result' in reply) resolve(reply.result as never)
    else reject('refusal' in reply ? new Refusal(...reply.refusal) : reply.error)
    rest(helper)
  })
  // One that has just ended says so by its exit.
  helper.send({ name, sent }, () => {})
}

/**
 * Does one of the works in `backend/beside` in a process of its own: requests are answered meanwhile, and whatever it is
 * given to read, it ends in time and its memory is its own. What takes too much, or comes when too many wait, is refused.
 * Users take turns, except with photos.
 */
export function beside<Name extends keyof Works>(user: string, name: Name, ...sent: Parameters<Works[Name]>) {
  const isQuick = name === quick
  if ((isQuick ? waiting.length : slowOnes.waiting()) >= mostWaiting) refuse('系统繁忙，请稍后再试。')
  const work = () =>
    new Promise<Awaited<ReturnType<Works[Name]>>>((resolve, reject) => {
      waiting.push({ name, sent, resolve, reject })
      next()
    })
  return isQuick ? work() : slowOnes.inTurn([user], work)
}
