import type { Expert } from '@contract/distribution/experts'

const parcel = ['recipient_name', 'delivery_phone_number', 'province', 'city', 'region', 'address'] as const

/** What an influencer lacks to be sent a sample, and which part of their form asks for it. */
export function lackOf(expert: Expert) {
  if (!parcel.every((field) => `${expert[field] ?? ''}`.trim())) return { text: '请先完善收货信息!', isuid: '2' }
  if (!expert.uid) return { text: '请先完善达人UID信息!', isuid: '1' }
  return undefined
}
