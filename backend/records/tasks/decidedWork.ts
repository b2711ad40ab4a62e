import { targets } from '../../../contract/disputes/results'
import { disputeKinds } from '../../../contract/disputes/complaints'
import { pricesInteractions, seatPay } from '../../../contract/tasks/budget'
import { isIn } from '../../../contract/states'
import { payHeld, unpaid } from '../../../contract/tasks/takes'
import { yuan } from '../../core/cents'
import { db } from '../../core/database'
import { penalise } from '../../core/movements'
import { isPlatforms } from '../goods/promotions'
import { hasLeft } from '../people/users'
import { dueFor, settlementsOf, takeBackPays } from './settlements'
import { tellMerchant, tellTalent } from './takeNotices'
import { stolenWork, type Take } from './takes'
import { taskById } from './tasks'

/** Work that ends by what senior staff have decided about a complaint, whichever side has filed it. */

const theft = ['抄袭或非首发', '反馈内容不实', '发布后删除']

interface Decision {
  compensation: number
  isTheft: number
  meetsMerchant: number
}

/**
 * All since the work was handed in: else merchants could end by a complaint of their own what their talent was
 * compensated for long before.
 */
const decisionsAbout = (take: Take) =>
  db.all<Decision>(
    `SELECT iif(complaints.type = 0, compensation, 0) AS compensation,
       EXISTS (SELECT 1 FROM penalties WHERE order_id = decision.id AND target_punishment = ${targets.user}
         AND violation_type IN (SELECT value FROM json_each(?))) AS isTheft,
       EXISTS (SELECT 1 FROM penalties WHERE order_id = decision.id AND target_punishment = ${targets.merchant}) AS meetsMerchant
     FROM complaints JOIN complaints AS decision ON decision.parent_id = complaints.id
       JOIN dispute_results ON order_id = decision.id
     WHERE complaints.take_id = ? AND complaints.delivery_type = ${disputeKinds.complaint}
       AND dispute_results.create_time >= ?`,
    JSON.stringify(theft),
    take.id,
    take.feedback_time,
  )

/** How work ends by these decisions: why, and what its merchant has to pay for it all the same. */
interface Verdict extends Record<string, unknown> {
  reason: string
  charge: number
}

/** Whether the work ends, now that a complaint about it does. */
export function verdictOn(take: Take): Verdict | undefined {
  if (!take.feedback_time || !isIn([...unpaid, ...payHeld], take.status)) return
  // A pay that goes back would be nobody's.
  if (hasLeft(take.merchant_id)) return
  const decisions = decisionsAbout(take)
  if (decisions.some(({ isTheft }) => isTheft)) return { reason: stolenWork, charge: 0 }
  const compensated = decisions.filter(({ compensation }) => compensation)
  if (!compensated.length || settlementsOf(take.id).length) return
  const task = taskById(take.task_id)
  const due = dueFor(take, task)
  const pay = pricesInteractions(task) ? seatPay(task) : due
  if (!pay || compensated.reduce((sum, { compensation }) => sum + compensation, 0) < pay) return
  const isCharged = compensated.some(({ meetsMerchant }) => meetsMerchant) && !isPlatforms(task.id)
  return { reason: '投诉已处理，工作已结束，无需再结算。', charge: isCharged ? due : 0 }
}

/** The merchant isn't told that the platform has paid its talent. */
export function endDecided(take: Take, sent: Record<string, unknown>) {
  const { reason, charge } = sent as Verdict
  takeBackPays(take)
  if (charge) {
    const remark = `“${taskById(take.task_id).task_title}”的酬劳`
    penalise({ key: `pay ${take.id}`, cents: charge, merchant: take.merchant_id, remark })
  }
  tellTalent(take, '工作已结束', `的${reason}`)
  const charged = charge ? `。这份工作的酬劳${yuan(charge)}元从您的账户扣除` : ''
  if (!isPlatforms(take.task_id))
    tellMerchant(take, '工作已结束', (work) => `做的${work}，${reason.slice(0, -1)}${charged}`, {
      kind: 'talentNews',
      about: take.task_id,
    })
  return { status_description: reason, due_time: null }
}
