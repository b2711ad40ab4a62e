import { renewPartner } from '@/store/partner'
import { storage } from '@/platform/storage'
import type { ApiResponse } from '@contract/envelope'

/** Whether the partner account is open: "0" it is, "1" it isn't, and nothing while nobody knows. */
export const activation = () => storage.get('isVip') ?? ''

const patience = () => new Promise((resolve) => setTimeout(resolve, 1000))

/** Asks anew. Nobody waits long for it: a late answer counts from the next time on. */
export const renewActivation = () => Promise.race([renewPartner().catch(() => {}), patience()])

/** Customer pages show nothing to whom the account is closed; while that is unknown they do. */
export function forPartners<Args extends unknown[], Answer>(ask: (...args: Args) => Promise<Answer>) {
  const closed = activation() === '1'
  const nothing: ApiResponse<never[]> = { success: true, code: 200, message: '', result: [] }
  return (...args: Args) => (closed ? Promise.resolve(nothing) : ask(...args))
}
