/*
 * Loads the balances, bank cards, staff record and push code that a withdrawal needs, and hands
 * them out as refs. They are filled independently, so each may still be empty while others are
 * known. useAmount and useWithdrawal take this one object and share its state.
 */
import { computed, ref, shallowRef } from 'vue'
import { keepPushCode } from '@/common/service/pushCode'
import { useAnswer } from '@/common/use/useAnswer'
import { onShow } from '@/platform/page'
import { $http, $store, getStoredUserInfo } from '@/services'
import { staffInfo } from '@/store'
import { readStaff as readRecord } from '@/store/staff'
import { getBankCards } from '../bankCard'

/** What a talent has, and where it can be paid to; read anew whenever the page comes to the front. */
export function useWallet() {
  const { id = '' } = getStoredUserInfo()
  const { result: priceData, load: onQueryByIdDetails } = useAnswer(() =>
    $http.get('/vl/buVlPersonalIncomeStatement/queryByIdDetails', { id }),
  )
  const { result: cards, load: getBankCardList } = useAnswer(getBankCards)
  // Starts with the store's record, if there is one.
  const queryByIdData = shallowRef(staffInfo())
  const cid = ref('')
  /** The store's balance; before the first answer it says nothing. */
  const totalBalance = ref<number>()

  // A failed answer leaves the former balance; while it is undefined, typed amounts aren't
  // compared with it.
  async function getProfitData() {
    const { success } = await $store.space.getProfitData()
    if (success) totalBalance.value = $store.space.balance
  }

  /** Whether the balance is known by now. */
  async function readBalances() {
    // Both are asked at once, but only the first decides the answer. Without the catch, a failure
    // of the store's balance would reject the whole.
    const [isRead] = await Promise.all([onQueryByIdDetails(), getProfitData().catch(() => {})])
    return isRead
  }

  // Gives undefined on failure and keeps the record read before.
  async function readStaff() {
    const { success, result } = await readRecord()
    if (!success) return
    queryByIdData.value = result
    return result
  }

  // Reads the record anew, since the user may have completed it meanwhile. Without an answer
  // Number(undefined) is NaN, which counts as not proven.
  const isProven = async () => Number((await readStaff())?.is_information_complete) === 1

  if (!queryByIdData.value) readStaff().catch(() => {})

  // None of the three waits for another. When the push code can't be had, cid keeps its value, at
  // first the empty text.
  onShow(() => {
    void readBalances()
    void getBankCardList()
    keepPushCode().then(
      (code) => (cid.value = code),
      () => {},
    )
  })

  return {
    priceData,
    onQueryByIdDetails,
    totalBalance,
    readBalances,
    selectedCard: computed(() => cards.value?.records[0]),
    queryByIdData,
    readStaff,
    isProven,
    cid,
  }
}

export type Wallet = ReturnType<typeof useWallet>
