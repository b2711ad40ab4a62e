/*
 * Leaves the talent and the merchant with messages of different ages. The merchant last read
 * theirs nine hours ago and everything sent here is newer, the oldest by six hours, so it arrives
 * after that reading.
 */
import { messageKinds } from '../../contract/messages'
import { before, now } from '../core/clock'
import { notifyUser, readAll } from '../records/messages/notifications'
import { people } from './people'
import { happened, story } from './story'
import { callerOf } from './tasks'

const { talent, merchant } = people

/** The merchant keeps up with what they are told, and was here this morning. */
happened('9h', () => readAll(callerOf(merchant), now()))

story(() => {
  const { work, user } = messageKinds
  notifyUser(talent.id, {
    kind: user,
    time: before('2h'),
    title: '报名已通过',
    card: false,
    content: '恭喜！商家录用了您，请在截止时间前提交工作成果。',
    button: ['查看工作', 'myTasks'],
  })
  // Unlike the other four messages this one leaves card out, so notifyUser decides about it. A
  // button, where there is one, pairs its label with the name of a page.
  notifyUser(talent.id, {
    kind: user,
    time: before('20m'),
    title: '系统维护通知',
    content: '今晚02:00至04:00系统升级，页面可能短暂打不开，给您带来不便敬请谅解。',
  })
  notifyUser(merchant.id, {
    kind: work,
    time: before('3h'),
    title: '工作即将到期',
    card: false,
    content: '“周末直播助播”还有4天截止，请及时审核提交的成果。',
    button: ['去查看', 'missionCenterHome'],
  })
  notifyUser(merchant.id, {
    kind: work,
    time: before('35m'),
    title: '收到新的工作成果',
    card: false,
    content: '林晓提交了“新品试用图文笔记”的成果，请尽快审核。',
    button: ['去审核', 'missionCenterHome'],
  })
  notifyUser(merchant.id, {
    kind: user,
    time: before('20m'),
    title: '系统维护通知',
    card: false,
    content: '今晚02:00至04:00系统升级，页面可能短暂打不开，给您带来不便敬请谅解。',
  })
})
