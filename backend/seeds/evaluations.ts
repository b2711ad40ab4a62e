/*
 * Gives one finished task three evaluations, two of them with a conversation below. Each
 * evaluation is stored first, because its replies need the id that comes back.
 */
import { before, type Duration } from '../core/clock'
import { addEvaluation, addReply } from '../records/tasks/evaluations'
import { people } from './people'
import { story } from './story'
import { taskIds } from './tasks'

/** A finished task that people have talked about. */
export const discussedTask = taskIds.video

const { merchant, talent, partner, agent } = people
type Person = { id: string }

/** The first answers the evaluator, each later one the one before it. */
function talk(evaluation_id: string, evaluator: Person, said: [Person, Duration, string][]) {
  // A reply is addressed to whoever spoke before, so the order of the list is the order of the
  // talk. Under the middling evaluation the merchant first answers the partner, then the partner's
  // 129h line is addressed to the merchant.
  said.forEach(([{ id }, ago, content], at) => {
    const respondent = at ? said[at - 1]![0] : evaluator
    addReply({ evaluation_id, user_id: id, respondent_id: respondent.id, content, create_time: before(ago) })
  })
}

function evaluate({ id }: Person, stars: number, ago: Duration, content: string) {
  return addEvaluation({
    task_id: discussedTask,
    merchant_id: merchant.id,
    user_id: id,
    stars,
    content,
    create_time: before(ago),
  })
}

story(() => {
  const good = evaluate(talent, 4.8, '9d', '商家沟通很及时，工作步骤清楚，第一次做也没有走弯路。期待下次合作！')
  talk(good, talent, [[merchant, '8d', '感谢您的认真完成，下个月还有同类工作，欢迎报名。']])

  const middling = evaluate(partner, 3, '6d', '工作本身不错，就是审核等了三天。')
  talk(middling, partner, [
    [merchant, '130h', '抱歉让您久等，那几天报名的人比较多。'],
    [partner, '129h', '理解，希望以后能提前说一声。'],
    [merchant, '128h', '好的，我们已经把审核时间写进工作说明了。'],
    [partner, '127h', '看到了，这样清楚多了。'],
    [merchant, '126h', '谢谢您的建议！'],
  ])

  evaluate(agent, 2, '3d', '示例图片和实际要求对不上，我重新提交了两次才通过。')
})
