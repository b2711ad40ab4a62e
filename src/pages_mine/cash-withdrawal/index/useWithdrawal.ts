import { ref, shallowRef } from 'vue'
import { usePayout } from '@/subjects/money/usePayout'
import { $http, $message } from '@/services'
import type { TaxQuote } from '@contract/money'
import type { Wallet } from './useWallet'

export interface Quote extends TaxQuote {
  amount: number
  way: number
  /** Where it goes, for a bank card. */
  bank_card_number?: string
}

/** First the tax on an amount is shown, then the amount is sent as it was shown. */
export function useWithdrawal({ priceData, onQueryByIdDetails, readBalances, cid }: Wallet) {
  const withdrawData = shallowRef<Quote>()
  const quoted = ref(false)
  const actualMoney = ref(0)
  const isPaid = ref(false)

  async function quote(asked: Pick<Quote, 'amount' | 'way' | 'bank_card_number'>) {
    $message.loading()
    const { code, result } = await $http.post('/pay/transfer/getTexes', { amount: asked.amount }).finally($message.loaded)
    // Nothing is sent that nobody has seen the tax of.
    if (code !== 200 || !(result?.paying_taxes >= 0)) return
    withdrawData.value = { ...result, ...asked }
    quoted.value = true
  }

  const { busy, submit } = usePayout({
    balance: () => priceData.value?.balance,
    read: async () => ((await onQueryByIdDetails()) ? priceData.value?.balance : undefined),
    send(amount) {
      const { way: payType, bank_card_number } = withdrawData.value!
      return $http.post('/pay/transfer', { amount, mobile_phone_code: cid.value, payType, bank_card_number })
    },
    paid(_amount, result) {
      actualMoney.value = result?.received_amount ?? withdrawData.value!.actual_amount
      quoted.value = false
      isPaid.value = true
    },
    list: '账户明细',
  })

  async function withdrawDepositSubmit() {
    const answer = await submit(withdrawData.value!.amount)
    if (!answer) return
    void readBalances()
    if (!answer.success) $message.error(answer.message)
  }

  return { withdrawData, quoted, quote, busy, withdrawDepositSubmit, actualMoney, isPaid }
}
