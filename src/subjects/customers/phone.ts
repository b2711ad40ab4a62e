import { onScopeDispose } from 'vue'
import { makePhoneCall, setClipboard } from '@/platform/device'
import { showActionSheet } from '@/platform/overlay'
import { usePage } from '@/platform/page'
import { $http, $message } from '@/services'

/** An extension is dialled after a pause, which phones write as ",". */
export const dialable = (number: string) =>
  number.length > 11 && number.indexOf('-', 1) > 0 ? number[0] + number.slice(1).replace('-', ',') : number

export interface SealedPhone {
  /** As the customer's record has it. */
  phone?: string
  /** The customer whose it is. */
  id: string
}

/** The number itself, which only the server can open. The user has been told when there is none. */
export async function openPhone({ phone = '', id }: SealedPhone) {
  if (!phone) {
    $message.error('没有这位客户的手机号，对方可能已注销账号。')
    return ''
  }
  const sent = { phone, dataId: id, showName: 'phone', fieldName: 'phone_star', code: 'VISYVKHA' }
  const answer = await $http.get('/tarvoPartner/public/erpcustomer/phone/decrypt', sent).catch(() => undefined)
  if (!answer) return ''
  if (Number(answer.code) === 200 && answer.result) return dialable(answer.result)
  $message.error('解密失败,请联系技术人员～')
  return ''
}

/** Calls a customer, or copies the number, which is never shown. Whoever asks for another one meanwhile gets only that. */
export function useCall() {
  const { isTop } = usePage()
  let opening = 0
  onScopeDispose(() => opening++)

  return async function call(sealed: SealedPhone) {
    const mine = ++opening
    const number = await openPhone(sealed)
    if (!number || mine !== opening || !isTop()) return
    const ways = [
      () => makePhoneCall(number),
      () =>
        setClipboard(number).then(
          () => true,
          () => false,
        ),
    ]
    // What can't be done leaves the choice open.
    for (let done = false; !done;) {
      const chosen = ways[await showActionSheet({ items: ['拨打电话', '复制号码'] })]
      done = !chosen || (await chosen())
    }
  }
}
