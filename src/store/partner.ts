import { computed, shallowRef } from 'vue'
import { fetchPartnerIndicator } from '@/common/service/partnerApi'
import { getStoredUserInfo, onSignOut, sameSession } from '@/common/service/session'
import { moment } from '@/common/util/moment'
import { storage } from '@/platform/storage'
import { staffInfo } from '@/store'
import { activations, type PartnerIndicator } from '@contract/partners/accounts'

declare module '@/platform/storage' {
  interface StoredValues {
    /** "0": the partner account is open, "1": it isn't. Nothing while nobody has asked yet. */
    isVip: '0' | '1'
    /** The account and the figures of the current month. */
    subsidyInit: PartnerIndicator
  }
}

/**
 * Whether the signed-in user is a partner, and of which level, as the server last said. It is one record for the
 * whole app: a page that depends on it calls `renewPartner` on each show, and all others follow.
 */
const record = shallowRef(storage.get('subsidyInit') || undefined)
onSignOut(() => void (record.value = undefined))

export const partner = {
  record,
  isActive: computed(() => record.value?.activation_status === activations.active),
  hasEnded: computed(() => record.value?.activation_status === activations.expired),
  /** This month's indicators aren't all met yet. */
  isBehind: computed(() => Number(record.value?.completion_score ?? 0) < 100),
  /** 0 for whoever is no active partner. */
  level: computed(() => Number(record.value?.user_level ?? 0)),
}

/** Before anybody has asked for the account: the staff record, which is there from the sign-in on, tells of a partner. */
export const seemsPartner = () => Number(staffInfo()?.user_level) > 0

/** What whoever is no active partner reads, as in place of customers. */
export const whyClosed = (what = '查看') =>
  partner.hasEnded.value ? `您的合伙人权益已到期，续期后可${what}。` : `您还未开通合伙人，开通后可${what}。`

/** A refusal or a failure changes nothing. */
export async function renewPartner() {
  const isSame = sameSession()
  const { staffId = '' } = getStoredUserInfo()
  const { code, result } = await fetchPartnerIndicator({ staffId, yearMonth: moment().format('YYYY-MM') })
  if (Number(code) !== 200 || !result || !isSame()) return
  storage.set('subsidyInit', result)
  storage.set('isVip', result.activation_status === activations.active ? '0' : '1')
  record.value = result
}
