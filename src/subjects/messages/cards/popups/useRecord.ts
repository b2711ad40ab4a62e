import { tellProblem } from '@/common/service/told'
import { useFilesCheck } from '@/common/use/useFiles'
import { useIntention } from '@/common/use/useIntention'
import { useSubmit } from '@/common/use/useSubmit'
import { showToast } from '@/platform/overlay'
import type { ApiResponse } from '@contract/envelope'
import type { Intention } from '@contract/intention'
import { confirmCards, queueCards } from '../confirm'

/** Says that a card is done. Should the server not hear of it, the message tab says so again. */
export async function finishCard(id: string, by?: Parameters<typeof confirmCards>[1]) {
  queueCards([id])
  return (await confirmCards([id], by)).length > 0
}

interface Options<Fields> {
  /** What is sent; nothing when something is still missing, of which the user has been told. */
  fields: () => Fields | undefined
  send: (fields: Fields & Intention) => Promise<ApiResponse>
  /** The card that is done with it, if any. */
  cardId: () => string | undefined
  saved: () => void
}

/** Saves what a popup has recorded, and then finishes its card. Where only the card was refused, only that is repeated. */
export function useRecord<Fields extends object>({ fields, send, cardId, saved }: Options<Fields>) {
  const { confirmed, renew } = useIntention()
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
    if (card && !(await finishCard(card))) {
      showToast({ title: '内容已保存，但消息还没有标为已处理，请再点一次“确认”。', duration: 3000 })
      return false
    }
    saved()
    return true
  })

  /** For the next record. */
  function begin() {
    recorded = false
    renew()
  }
  return { busy, submit, begin }
}
