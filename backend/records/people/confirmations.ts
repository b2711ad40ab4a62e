import { isMobileNumber } from '../../../contract/numbers'
import { notice } from '../../core/app'
import { refuse } from '../../core/endpoint'
import { text } from '../../core/read'
import { tickets } from '../../core/tickets'

/**
 * What WeChat, Apple and the carriers have just told about the person at a phone. The app only names an id
 * or a number, which anybody could: it counts when it was confirmed here for the same phone a moment ago,
 * and once.
 */
type Provider = 'weixin' | 'apple' | 'carrier'

/** Long enough to register in between, where no account is known yet. */
const confirmed = tickets<{ name: string }>('10m')
const keyOf = (phone: string, provider: Provider, id: string) => JSON.stringify([phone, provider, id])

export const confirm = (phone: string, provider: Provider, id: string, name = '') =>
  confirmed.keep(keyOf(phone, provider, id), { name })

/** Refuses what was not confirmed; what was can still be used afterwards. */
export const needConfirmation = (phone: string, provider: Provider, id: string) =>
  confirmed.find(keyOf(phone, provider, id)) ?? refuse('授权已失效，请重新授权。')

/** Do it last, after all that could still refuse the request. */
export const useConfirmation = (phone: string, provider: Provider, id: string) =>
  confirmed.take(keyOf(phone, provider, id)) ?? refuse('授权已失效，请重新授权。')

notice('/notify/signIn', (told) => {
  const [asker, id, number] = [text(told.identification_code), text(told.id), text(told.phone)]
  if (asker && told.provider === 'carrier' && isMobileNumber(number)) confirm(asker, 'carrier', number)
  else if (asker && id && (told.provider === 'weixin' || told.provider === 'apple')) {
    confirm(asker, told.provider, id, text(told.name))
  } else refuse('授权信息不完整，请重试。')
  return { success: true }
})
