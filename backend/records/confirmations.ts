import { app } from '../core/app'
import { after, now, type Duration } from '../core/clock'
import { refuse } from '../core/endpoint'
import { isLocal } from '../core/operator'
import { fields, isPhone, text } from '../core/read'

/**
 * What WeChat, Apple and the carriers have just told about the person at a phone. The app only names an id
 * or a number, which anybody could: it counts when it was confirmed here for the same phone a moment ago,
 * and once. They are kept in memory only.
 */
export type Provider = 'weixin' | 'apple' | 'carrier'

/** Long enough to register in between, where no account is known yet. */
const lifetime: Duration = '10m'
const confirmed = new Map<string, { name: string; until: string }>()
const keyOf = (phone: string, provider: Provider, id: string) => JSON.stringify([phone, provider, id])

export function confirm(phone: string, provider: Provider, id: string, name = '') {
  confirmed.forEach(({ until }, key) => until < now() && confirmed.delete(key))
  confirmed.set(keyOf(phone, provider, id), { name, until: after(lifetime) })
}

/** Refuses what was not confirmed; what was can still be used afterwards. */
export function needConfirmation(phone: string, provider: Provider, id: string) {
  const found = confirmed.get(keyOf(phone, provider, id))
  return found && found.until >= now() ? found : refuse('授权已失效，请重新授权。')
}

/** Do it last, after all that could still refuse the request. */
export function useConfirmation(phone: string, provider: Provider, id: string) {
  const found = needConfirmation(phone, provider, id)
  confirmed.delete(keyOf(phone, provider, id))
  return found
}

const notHere = '微信、Apple和一键登录只能在运行后台的电脑上演示，请使用密码登录。'

/**
 * The stand-in for those services asks people who they are and believes them, so it plays on this machine
 * only: whoever sits here reads every SMS code as well.
 */
app.post('/notify/signIn', async (c) => {
  if (!isLocal(c.env.incoming)) return c.json({ message: notHere }, 403)
  const told = fields(await c.req.json().catch(() => ({})))
  const [asker, id, number] = [text(told.identification_code), text(told.id), text(told.phone)]
  if (asker && told.provider === 'carrier' && isPhone(number)) confirm(asker, 'carrier', number)
  else if (asker && id && (told.provider === 'weixin' || told.provider === 'apple')) {
    confirm(asker, told.provider, id, text(told.name))
  } else return c.json({ message: '授权信息不完整，请重试。' }, 400)
  return c.json({ success: true })
})
