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

interface Options<Fields> {
  /** What is sent; nothing when something is still missing, of which the user has been told. */
  fields: () => Fields | undefined
  send: (fields: Fields & Intention) => Promise<ApiResponse>
  /** The card that is done with it, if any. */
  cardId: () => string | undefined
  /** What it is typed into, if it is: forgotten once everything has worked. */
  form?: Pick<ReturnType<typeof useForm>, 'confirmed' | 'saved'>
  /** Who finishes it, where the server wants to know. */
  by?: () => Finisher
  saved: () => void
}

/** Saves what a popup has recorded, and then finishes its card. Where only the card was refused, only that is repeated. */
export function useCardRecord<Fields extends object>({ fields, send, cardId, form, by, saved }: Options<Fields>) {
  const { confirmed } = form ?? useIntention()
  const filesArrived = useFilesCheck()
  let recorded = false

  async function record() {
    const given = fields()
    if (!given || !filesArrived()) return false
    const answer = await confirmed(given, send)
    if (Number(answer.code) === 200) return true
    tellProblem(answer.code, answer.message || '保存失败')
    return false
  }

  const { busy, submit } = useSubmit(async () => {
    recorded ||= await record()
    if (!recorded) return false
    const card = cardId()
    if (card && !(await finishCard(card, by?.()))) {
      showToast({ title: '内容已保存，但消息还没有标为已处理，请再点一次。', duration: 3000 })
      return false
    }
    saved()
    form?.saved()
    return true
  })

  /** For the next record. */
  const begin = () => void (recorded = false)
  return { busy, submit, begin }
}
