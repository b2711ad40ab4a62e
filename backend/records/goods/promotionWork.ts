import { promotionKinds as kinds, type PromotionWork } from '../../../contract/goods/promotion'
import { later } from '../../../contract/tasks/checks'
import { answerLimits } from '../../../contract/tasks/steps'
import { takeStates as states } from '../../../contract/tasks/takes'
import type { Caller } from '../../core/caller'
import { after, now, type Duration } from '../../core/clock'
import { db } from '../../core/database'
import { needed, text } from '../../core/read'
import { refuse } from '../../core/refuse'
import { schema } from '../../core/schema'
import { addressesOf } from '../files/addresses'
import { dayInWords, sentence } from '../messages/notifications'
import { endWorkCard, tellTalent } from '../tasks/takeNotices'
import { dayIn, until, withdrawn, type Take } from '../tasks/takes'
import { taskById } from '../tasks/tasks'
import { keepWork } from './goodsMaterials'
import { payPromotion } from './promotionIncome'
import { storedTerms } from './promotions'

/** What a talent has made to promote goods: texts and files instead of the steps of other work. */
schema('promotionWork', [
  `CREATE TABLE promotion_works (
    take_id TEXT PRIMARY KEY REFERENCES takes (id) ON DELETE CASCADE,
    is_it_a_new_user INTEGER NOT NULL,
    copying_id TEXT NOT NULL DEFAULT '',
    task_feedback TEXT NOT NULL DEFAULT '',
    attachment TEXT NOT NULL DEFAULT '',
    material_video_attachment TEXT NOT NULL DEFAULT ''
  ) STRICT, WITHOUT ROWID`,
])

export const promotionWork = (takeId: string) =>
  db.one<PromotionWork>(
    `SELECT is_it_a_new_user, copying_id, task_feedback, attachment, material_video_attachment
     FROM promotion_works WHERE take_id = ?`,
    takeId,
  )

/** How long the way of a sample and the work with it take. */
const sampleDays = 10

/** Nobody can work before their sample has arrived. */
export const withTimeForSample = (day: string) => later(day, dayIn(sampleDays))

/** The price for newcomers is for one piece of work, however many they take before they hand in the first. */
export function isPaidAsNewcomer({ id, staffId }: Caller) {
  const isNew = db.one('SELECT 1 FROM staff WHERE id = ? AND is_it_a_new_user = 1', staffId)
  const another = db.one(
    `SELECT 1 FROM takes JOIN promotion_works ON take_id = takes.id
     WHERE user_id = ? AND is_it_a_new_user = 1 AND status NOT IN (${withdrawn}, ${states.rejected}, ${states.failed})`,
    id,
  )
  return isNew && !another ? 1 : 0
}

export const beginPromotion = ({ id: take_id }: Take, caller: Caller) =>
  db.insert('promotion_works', { take_id, is_it_a_new_user: isPaidAsNewcomer(caller) })

const mostFiles = 10

export function handInPromotion(take: Take, sent: Record<string, unknown>) {
  const { task_classification: kind } = taskById(take.task_id)
  const content = text(sent.content)
  if (content.length > answerLimits.content) refuse(`文案最多${answerLimits.content}个字。`)
  const [pictures, videos] = [
    addressesOf(sent.attachment, mostFiles),
    addressesOf(sent.material_video_attachment, mostFiles),
  ]
  if (kind === kinds.copy && !content.trim()) refuse('文案不能为空！')
  if (kind !== kinds.copy && !pictures.length && !videos.length) refuse('请上传图片或视频！')
  db.run(
    'UPDATE promotion_works SET task_feedback = ?, attachment = ?, material_video_attachment = ? WHERE take_id = ?',
    content,
    pictures.join(),
    videos.join(),
    take.id,
  )
  // Work at the usual price leaves the one for newcomers to them.
  if (promotionWork(take.id)?.is_it_a_new_user)
    db.run('UPDATE staff SET is_it_a_new_user = 0 WHERE id = (SELECT staff_id FROM users WHERE id = ?)', take.user_id)
  endWorkCard(take)
  return { feedback_time: now(), due_time: null }
}

const confirmation: Duration = '7d'

/** The platform is content: what was made may be used by other talents, and is paid after a week. */
export function approvePromotion(take: Take) {
  const terms = storedTerms(take.task_id) ?? refuse('This take promotes no goods.')
  const work = promotionWork(take.id)!
  const thawTime = after(confirmation)
  const pay = (what: string, cents: number, remark: string) => {
    if (cents) payPromotion(take, cents, thawTime, { key: `${what} ${take.id}`, kind: 'work', remark })
  }
  pay('promotion', work.is_it_a_new_user ? terms.new_user_cents : terms.quoted_cents, '任务酬劳')
  pay('new goods', terms.reward_cents, '新品额外奖励')
  keepWork(take, work, terms.product_id)
  tellTalent(take, '任务已通过', `的成果已通过审核，酬劳将在${dayInWords(thawTime)}到账。`)
  return { settle_time: now(), freeze_end_time: thawTime, due_time: thawTime }
}

export function returnPromotion(take: Take, sent: Record<string, unknown>) {
  const reason = needed(sent.reason, 'Give the "reason".')
  const day = later(take.feedback_deadline ?? '', dayIn(3))
  tellTalent(take, '任务被退回', `需要修改，最晚${dayInWords(day)}重新提交。原因：${sentence(reason)}`, 'to do')
  return { status_description: reason, ...until(day) }
}
