import { tellProblem } from '@/common/service/told'
import { useFilesCheck } from '@/common/use/useFiles'
import type { useForm } from '@/common/use/useForm'
import { useIntention } from '@/common/use/useIntention'
import { useSubmit } from '@/common/use/useSubmit'
import { showToast } from '@/platform/overlay'
import type { ApiResponse } from '@contract/envelope'
import type { Intention } from '@contract/intention'
import { confirmCards, queueCards } from '../confirm'

type Finisher = Parameters<typeof confirmCards>[1]

/** Says that a card is done. Should the server not hear of it, the message tab says so again. */
async function finishCard(id: string, by?: Finisher) {
  queueCards([id])
  return (await confirmCards([id], by)).length > 0
}

interface Options<Args extends unknown[], Fields> {
  /** What is sent; nothing when something is still missing, of which the user has been told. */
  fields: (...args: Args) => Fields | undefined
  send: (fields: Fields & Intention) => Promise<ApiResponse>
  /** The card that is done with it, if any. */
  cardId: () => string | undefined
  /** What it is typed into, if it is: forgotten once everything has worked. */
  form?: Pick<ReturnType<typeof useForm>, 'confirmed' | 'saved'>
  /** Who finishes it, where the server wants to know. */
  by?: () => Finisher
  /** Gets what the server has taken, whatever was tapped after that. */
  saved: (recorded: Fields) => void
}

/** Saves what a popup has recorded, and then finishes its card. Where only the card was refused, only that is repeated. */
export function useCardRecord<Args extends unknown[], Fields extends object>(options: Options<Args, Fields>) {
  const { fields, send, cardId, form, by, saved } = options
  const { confirmed } = form ?? useIntention()
  const filesArrived = useFilesCheck()
  let recorded: Fields | undefined

  async function record(args: Args) {
    const given = fields(...args)
    if (!given || !filesArrived()) return
    const answer = await confirmed(given, send)
    if (Number(answer.code) === 200) return given
    tellProblem(answer.code, answer.message || '保存失败')
  }

  const { busy, submit } = useSubmit(async (...args: Args) => {
    recorded ??= await record(args)
    if (!recorded) return false
    const card = cardId()
    if (card && !(await finishCard(card, by?.()))) {
      showToast({ title: '内容已保存，但消息还没有标为已处理，请再点一次。', duration: 3000 })
      return false
    }
    saved(recorded)
    form?.saved()
    return true
  })

  /** For the next record. */
  const begin = () => void (recorded = undefined)
  return { busy, submit, begin }
}
