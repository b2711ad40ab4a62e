import { endpoint } from '../../core/endpoint'
import { operator } from '../../core/operator'
import { refuse } from '../../core/refuse'
import { takes } from '../tasks/takeLife'
import { findTake, myTake } from '../tasks/takes'
import { longestText } from './promotionWork'

const long = { content: longestText, attachment: 5000, material_video_attachment: 5000 }

endpoint('POST /user/tasks/updateUserSubmitInfo/new', { for: 'user', long }, (caller, sent) => {
  takes.ask(caller, myTake(caller, sent.feedbackId).id, 'hand in promotion', sent)
  return '提交成功，请等待审核。'
})

const idOf = (id: unknown) => findTake(id)?.id ?? refuse('No such work.')

operator('POST promotion/FEEDBACK/approve', 'The platform accepts what a talent has handed in for goods, and pays it.', (sent) => {
  takes.pass(idOf(sent.FEEDBACK), 'approve promotion')
})
operator('POST promotion/FEEDBACK/return', 'It goes back to the talent: {"reason": "…"}.', (sent) => {
  takes.pass(idOf(sent.FEEDBACK), 'return promotion', sent)
})
