import { before, type Duration } from '../../core/clock'

/** What talents of each work level may do, and what takes them up or down. */

/** What somebody has done; each list holds the moments at which it happened. */
export interface Career {
  hasWeChat: boolean
  hasDoneFirstSteps: boolean
  finished: string[]
  /** Open work is paid for as long as it goes on. */
  paid: string[]
  givenUp: string[]
  punished: string[]
}

/** Work that was finished before `counts_from` doesn't count any more. */
export interface Standing {
  level: number
  since: string
  counts_from: string
}

interface Demand {
  text: string
  key: string
  isMet: (career: Career, finished: number) => boolean
}

const work = (count: number): Demand => ({
  text: `累计完成${count}个工作`,
  key: `finished_work_${count}`,
  isMet: (_career, finished) => finished >= count,
})
const weChat: Demand = { text: '绑定微信账号', key: 'bind_wechat_account', isMet: ({ hasWeChat }) => hasWeChat }
const firstSteps: Demand = {
  text: '完成新手任务',
  key: 'beginner_tasks',
  isMet: ({ hasDoneFirstSteps }) => hasDoneFirstSteps,
}

const demands = [[firstSteps, work(1), weChat], [work(5), weChat], [work(20), weChat], []]
export const rights = [
  ['可领取L0等级的工作'],
  ['可领取L1及以下等级的工作'],
  ['可领取L2及以下等级的工作', '报名时优先展示给商家'],
  ['可领取全部等级的工作', '报名时优先展示给商家'],
]
/** From here on merchants are shown their applications before others'. */
export const preferredLevel = 2

export const penalties = ['领取工作后多次未按时提交反馈', '提交虚假或他人的作品', '骚扰、辱骂商家或其他用户']

const isWithin = (from: string, until: string) => (moment: string) => moment > from && moment <= until

/** What the next level asks for, and whether it is done; what led to the present one was. */
export function demandsOf(level: number, career: Career, { level: reached, counts_from }: Standing, moment: string) {
  const finished = career.finished.filter(isWithin(counts_from, moment)).length
  return (demands[level] ?? []).map(({ text, key, isMet }) => ({
    text,
    key,
    isMet: level < reached || isMet(career, finished),
  }))
}

const longestRest: Duration = '90d'
const mostGivenUp = 2

/** Only the second level is lost again. */
const fallingLevel = 2

export const downgrades: { text: string; holds: (career: Career, since: string, night: string) => boolean }[] = [
  {
    text: '连续三个月没有完成工作',
    holds: ({ finished, paid }, since, night) =>
      ![since, ...finished, ...paid].some(isWithin(before(longestRest, night), night)),
  },
  {
    text: '违规被商家投诉并查实',
    holds: ({ punished }, since, night) => punished.some(isWithin(since, night)),
  },
  {
    text: '多次领取工作后放弃',
    holds: ({ givenUp }, since, night) => givenUp.filter(isWithin(since, night)).length > mostGivenUp,
  },
]

/** What one night makes of somebody's level; nothing when it stays. */
export function judge(standing: Standing, career: Career, night: string): (Standing & { reason?: string }) | undefined {
  const { level, since, counts_from } = standing
  const reason = level === fallingLevel ? downgrades.find(({ holds }) => holds(career, since, night))?.text : undefined
  if (reason) return { level: level - 1, since: night, counts_from: night, reason }
  const wanted = demandsOf(level, career, standing, night)
  if (wanted.length && wanted.every(({ isMet }) => isMet)) return { level: level + 1, since: night, counts_from }
}
