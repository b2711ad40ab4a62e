import { fork, type ChildProcess } from 'node:child_process'
import { join } from 'node:path'
import type { works } from '../beside'
import { Refusal, refuse } from './refuse'

type Works = typeof works

const mostHelpers = 3
const mostWaiting = 60
/** Of one user's slow works. Pages ask for one at a time. */
const mostOfOne = 5
/**
 * Everybody's photos pass here, and are done at once. One helper is always theirs: a few crafted pictures of one user
 * would have them wait for minutes otherwise.
 */
const quick: keyof Works = 'forgetPosition'
const longestWork = 10_000

const tooMuch = () => new Refusal('文件太大或太复杂，无法处理，请换一个再试。', 503)

interface Job {
  name: string
  /** Who wants it, and how many of their works weren't done yet when they did. Photos take no turns and name nobody. */
  user: string
  ahead: number
  sent: unknown[]
  resolve: (result: never) => void
  reject: (problem: unknown) => void
}

export type Reply = { result: unknown } | { refusal: [message: string, code: number] } | { error: unknown }

const waiting: Job[] = []
const slowOnes = new Set<Job>()
const isQuick = ({ name }: Pick<Job, 'name'>) => name === quick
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

/** The first that came. Slow ones take turns: nobody's second is done before another's first. */
function nextJob() {
  const first = waiting.find((job) => isQuick(job) || slowOnes.size < mostHelpers - 1)
  if (!first || isQuick(first)) return first
  return waiting.filter((job) => !isQuick(job)).toSorted((one, other) => one.ahead - other.ahead)[0]
}

function next() {
  const job = nextJob()
  if (!job) return
  const helper = idle.pop()
  if (helper) give(helper, waiting.splice(waiting.indexOf(job), 1)[0]!)
  else if (helpers < mostHelpers) startHelper()
}

function give(helper: ChildProcess, job: Job) {
  const { name, sent, resolve, reject } = job
  if (!isQuick(job)) slowOnes.add(job)
  const limit = setTimeout(() => helper.kill('SIGKILL'), longestWork)
  const over = () => {
    clearTimeout(limit)
    slowOnes.delete(job)
  }
  const ended = () => {
    over()
    console.error(`"${name}" took too long or too much memory, and was ended.`)
    reject(tooMuch())
    next()
  }
  helper.once('exit', ended)
  helper.once('message', (reply: Reply) => {
    over()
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
 */
export function beside<Name extends keyof Works>(user: string, name: Name, ...sent: Parameters<Works[Name]>) {
  const others = waiting.filter((job) => isQuick(job) === isQuick({ name }))
  if (others.length >= mostWaiting) refuse('系统繁忙，请稍后再试。')
  const isTheirs = (job: Job) => job.user === user
  if (!isQuick({ name }) && others.filter(isTheirs).length >= mostOfOne) refuse('您还有文件正在处理，请稍后再试。')
  const ahead = [...slowOnes, ...others].filter(isTheirs).length
  return new Promise<Awaited<ReturnType<Works[Name]>>>((resolve, reject) => {
    waiting.push({ name, user, ahead, sent, resolve, reject })
    next()
  })
}
