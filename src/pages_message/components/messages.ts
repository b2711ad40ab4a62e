import { readObject } from '@/subjects/messages/cards/target'
import { moment } from '@/common/util/moment'
import { getStoredUserInfo } from '@/services'
import { staffInfo } from '@/store'
import { messageKinds, type SmsButton, type SmsMessage } from '@contract/messages'

/** How the pages of the two kinds of notifications differ. */
export const kinds = {
  work: { code: messageKinds.work, title: '工作中心消息', page: 'taskCenter', pageSize: 50 },
  user: { code: messageKinds.user, title: '用户消息', page: 'moneyMakingNews', pageSize: 10 },
} as const

export type Kind = keyof typeof kinds

export const receiver = () => staffInfo()?.id ?? getStoredUserInfo().staffId ?? ''

export function buttonOf({ buttons }: SmsMessage): Partial<SmsButton> {
  try {
    const [first] = JSON.parse(buttons) as SmsButton[]
    return first ?? {}
  } catch {
    return {}
  }
}

/** The page that a message leads to; nothing for one that is only to be read. */
export function pageOf(message: SmsMessage, kind: Kind) {
  const { content: name } = buttonOf(message)
  const params = readObject(message.param)
  if (!name || name === 'button_content' || !params) return undefined
  return { name, params: kind === 'user' ? { ...params, source: 'message' } : params }
}

/** The newest message's time: today's need no date. */
export function shortTime(time: string) {
  const [then, now] = [moment(time), moment()]
  const isToday = then.format('YYYYMMDD') === now.format('YYYYMMDD')
  return then.format(isToday ? 'HH:mm' : 'MM-DD HH:mm')
}
