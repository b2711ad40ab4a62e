/*
 * Registers the cards that tell staff about open work. Each callback gets the caller, counts or
 * dates what waits at that moment and returns a card, or something falsy when there is nothing to
 * show. No state is kept here, so a card follows the records alone. The links are built from the
 * contract's tables of tabs and queues, which keeps them in step with the pages they open.
 */
import { disputeKinds, problemKinds } from '../../../contract/disputes/complaints'
import { agentRoles, operationTabs, type AgentRole } from '../../../contract/people/agents'
import { roleNames, roles } from '../../../contract/people/roles'
import { auditQueues } from '../../../contract/tasks/audits'
import { before } from '../../core/clock'
import { needsAnotherSenior, nextToLeave, ordersWaiting, ordersWaitSince } from '../disputes/lists'
import { dayInWords, momentInWords } from '../messages/notifications'
import { standingCard } from '../messages/processingCards'
import { isSomebodyThere } from '../people/service'
import { suggestionsWaiting } from '../people/suggestions'
import { auditsWaitSince, merchantsToAudit, tasksToAudit, taskToHurry } from '../tasks/audits'
import { pathOf } from '../messages/pagePaths'

/** What waits for the platform's staff, on their message tab as long as it waits. */

const button = { profile_picture: '/static/images/pages_mine/kf.png', button_name: '去处理' }
const queue = (name: keyof typeof auditQueues) => ({
  ...button,
  button_path: pathOf(['customerServiceCenter', { index: auditQueues[name] }]),
})
const problems = (kind: keyof typeof problemKinds) => ({
  ...button,
  button_path: pathOf(['customerServiceManagementOperation', { index: problemKinds[kind] }]),
})

standingCard('serviceOrders', (caller) => {
  if (!caller.roles.length) return
  const { complaints, reports } = ordersWaiting(caller)
  const count = complaints.length + reports.length
  if (!count) return
  // There may be waiting orders but none with a deadline. The card then leads to the complaints if
  // there are any, otherwise to the reports, and names no order.
  const next = nextToLeave(caller)
  const isComplaint = next ? next.delivery_type === disputeKinds.complaint : complaints.length > 0
  const order = next && `${isComplaint ? '投诉' : '举报'}工单${next.work_order}`
  return {
    ...queue(isComplaint ? 'complaints' : 'reports'),
    title: `有${count}个工单等您处理`,
    task_content: next
      ? `请在${momentInWords(next.until)}前${next.isOpened ? `给出${order}的处理结果` : `打开${order}`}，逾期会转给其他客服。`
      : '双方都在等待结果，请尽快核实并给出处理结果。',
  }
})

standingCard('taskAudits', (caller) => {
  const count = tasksToAudit(caller)
  if (!count) return
  // A task about to miss its sign-up takes over title and text, and the count is not shown; the
  // link stays the same.
  const urgent = taskToHurry(caller)
  return {
    ...queue('tasks'),
    title: urgent ? '有工作即将错过报名，请尽快审核' : `有${count}项工作等您审核`,
    task_content: urgent
      ? `“${urgent.task_title}”的报名${dayInWords(urgent.end_date)}截止，在此之前没有审核，商家就需要重新提交。`
      : '审核通过后，达人才能看到并报名。',
  }
})

standingCard('merchantAudits', (caller) => {
  const count = merchantsToAudit(caller)
  return (
    count > 0 && {
      ...queue('entries'),
      title: `有${count}家商家等您审核`,
      task_content: '请核对证件与填写的资料是否一致。不通过时请写明原因，商家修改后可以重新提交。',
    }
  )
})

standingCard('seniorOrders', (caller) => {
  // Comes before the check of roles and replaces the usual card. It has no link, since the caller
  // can't settle these cases.
  if (needsAnotherSenior(caller))
    return {
      ...button,
      title: '有投诉或申诉需要另一位运营人员',
      task_content: '这些是对您本人处理意见的复核，或与您本人有关。目前没有其他运营人员，请联系平台安排。',
      button_name: '',
    }
  if (!caller.roles.includes(roles.operations)) return
  const { senior: waiting, appeals } = ordersWaiting(caller)
  // The entries are times, compared as text. One older than three days is enough: with waits of
  // four days and one day the card speaks of lateness and leaves out latest.
  const isLate = waiting.some((since) => since < before('3d'))
  return (
    waiting.length > 0 && {
      ...problems(appeals.length ? 'appeals' : 'complaints'),
      latest: isLate ? undefined : waiting.toSorted().at(-1),
      title: isLate ? '有投诉或申诉等您决定超过3天' : `有${waiting.length}个投诉或申诉等您决定`,
      task_content: '客服已经给出处理意见，由您作出最终决定后执行。',
    }
  )
})

standingCard('suggestions', (caller) => {
  const count = suggestionsWaiting(caller)
  return (
    count > 0 && {
      ...problems('suggestions'),
      title: `有${count}条意见反馈还没有查看`,
      task_content: '看看用户遇到了什么问题。',
      button_name: '去查看',
    }
  )
})

/** Work stays where it is when all its agents have gone, or do nothing, until somebody sees to them. */
standingCard('nobodyThere', (caller) => {
  if (!caller.roles.includes(roles.operations)) return
  // The "9" stands for no waiting work: it sorts after any time that starts with a year like 2026,
  // so the comparison fails and the role is not counted.
  const waiting = (role: AgentRole, since: string) => (ordersWaitSince(role) ?? auditsWaitSince(role) ?? '9') < since
  // A role counts here after one day if nobody is there for it, and as late after seven days
  // whether somebody is or not.
  const alone = agentRoles.filter((role) => !isSomebodyThere(role) && waiting(role, before('1d')))
  const late = agentRoles.filter((role) => waiting(role, before('7d')))
  const names = (held: AgentRole[]) => held.map((role) => roleNames[role]).join('、')
  const button_path = pathOf(['customerServiceManagementOperation', { tab: operationTabs.agents }])
  const card = { ...button, button_path, button_name: '去安排' }
  // Missing staff go first. With one role unattended for two days and another late by eight, the
  // card names the first, and the late one shows up once that is settled.
  if (alone.length)
    return {
      ...card,
      title: '有工作没有客服在岗',
      task_content: `${names(alone)}已等待超过一天。请在客服管理中安排客服，或联系客服上线。`,
    }
  return (
    late.length > 0 && {
      ...card,
      title: '有工作超过7天没有处理完',
      task_content: `${names(late)}中有人等待已久。请联系负责的客服，或在客服管理中另行安排。`,
    }
  )
})
