import { levelRules as kinds, type LevelRule } from '../../../contract/people/memberships'
import { mediaPlatforms } from '../../../contract/people/media'
import { takeStates } from '../../../contract/tasks/takes'
import type { Caller } from '../../core/caller'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { whole } from '../../core/read'
import { hasMedia } from './media'

/** What talents of each work level may do, and what takes them up or down. */
interface Demand {
  text: string
  key: string
  isMet: (caller: Caller) => boolean
}

const finishedWork = ({ id }: Caller) =>
  db.one<{ count: number }>(
    `SELECT count(*) AS count FROM takes
     WHERE user_id = ? AND recycle_bin = 0 AND status IN (${takeStates.merchantEvaluated}, ${takeStates.completed})`,
    id,
  )!.count

const work = (count: number): Demand => ({
  text: `累计完成${count}个工作`,
  key: `finished_work_${count}`,
  isMet: (caller) => finishedWork(caller) >= count,
})
const weChat: Demand = {
  text: '绑定微信账号',
  key: 'bind_wechat_account',
  isMet: (caller) => hasMedia(caller, mediaPlatforms.wechat),
}

const demands = [[work(1), weChat], [work(5), weChat], [work(20), weChat], []]
const rights = [
  ['可领取新手任务'],
  ['可领取L1及以下等级的工作', '可参与商家的长期工作'],
  ['可领取L2及以下等级的工作', '报名时优先展示给商家'],
  ['可领取全部等级的工作', '报名时优先展示给商家', '专属HR一对一服务'],
]
const penalties = ['领取工作后多次未按时提交反馈', '提交虚假或他人的作品', '骚扰、辱骂商家或其他用户']
const downgrades = ['连续三个月没有完成工作', '因违规被商家投诉并查实', '多次领取工作后放弃']

const plain = (texts: readonly string[] = []): LevelRule[] =>
  texts.map((configuration_items) => ({ configuration_items }))

endpoint('GET /user/jobs/config', { for: 'user' }, (caller, sent): LevelRule[] => {
  const [level, kind] = [whole(sent.work_level), whole(sent.configuration_type)]
  if (kind === kinds.rights) return plain(rights[level])
  if (kind === kinds.penalties) return plain(penalties)
  if (kind === kinds.downgrades) return plain(downgrades)
  return (demands[level] ?? []).map(({ text, key, isMet }) => ({
    configuration_items: text,
    configure_identification: key,
    is_it_completed: isMet(caller) ? 1 : 0,
  }))
})
