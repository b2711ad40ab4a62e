import { deviceId } from './device'
import { PhoneError } from './phoneError'

/**
 * In a browser, stand-ins play the outside services: payment, WeChat, Apple, the phone's carrier. What
 * the user confirms there counts because the stand-in tells the back end, as the real service would, and
 * never because the app says so. The address comes from the back end or the caller and lies on the app's own host.
 */
export async function tellBackend<Answer = unknown>(address: string, what: object): Promise<Answer | undefined> {
  const target = new URL(address, location.origin)
  if (target.origin !== location.origin) throw new PhoneError('通知地址无效')
  const answer = await fetch(target, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ identification_code: deviceId(), ...what }),
  }).catch(() => undefined)
  const told = (await answer?.json().catch(() => undefined)) as (Answer & { message?: string }) | undefined
  // Whoever needs to know whether it was refused, or may have happened all the same, looks at the status.
  if (!answer?.ok) throw new PhoneError(told?.message ?? '网络异常，请重试', false, answer?.status)
  return told
}
