import { ref, shallowRef } from 'vue'
import { useIntention } from '@/common/use/useIntention'
import { useSubmit } from '@/common/use/useSubmit'
import { $http, $message } from '@/services'
import { quoteChanged, type PayType, type TaxQuote } from '@contract/money'
import type { Wallet } from './useWallet'

interface Wish {
  amount: number
  way: PayType
  /** Where it goes, for a bank card. */
  bank_card_number?: string
}

export interface Quote extends TaxQuote, Wish {}

const fieldsOf = ({ amount, paying_taxes, way: payType, bank_card_number }: Quote) => ({
  amount,
  paying_taxes,
  payType,
  bank_card_number,
})

/** First the tax on an amount is shown, then the amount is sent as it was shown. */
export function useWithdrawal({ readBalances, cid }: Wallet) {
  const withdrawData = shallowRef<Quote>()
  const quoted = ref(false)
  const actualMoney = ref(0)
  const isPaid = ref(false)
  const { confirmed, renew, isUnanswered } = useIntention()

  /** The same was confirmed before, and nobody knows what became of it. */
  function isOpen({ amount, way, bank_card_number }: Wish) {
    const last = withdrawData.value
    if (!last || !isUnanswered(fieldsOf(last))) return false
    return last.amount === amount && last.way === way && last.bank_card_number === bank_card_number
  }

  async function quote(wish: Wish) {
    // It may have been paid: confirming it again asks for that answer, where another quote would pay a second time.
    if (isOpen(wish)) return void (quoted.value = true)
    const { amount, way, bank_card_number } = wish
    $message.loading()
    const { code, result } = await $http.post('/pay/transfer/getTexes', { amount }).finally($message.loaded)
    // Nothing is sent that nobody has seen the tax of.
    if (code !== 200 || !(result?.paying_taxes >= 0)) return
    renew()
    withdrawData.value = { ...result, amount, way, bank_card_number }
    quoted.value = true
  }

  function send(shown: Quote) {
    $message.loading()
    return confirmed(fieldsOf(shown), (sent) =>
      $http.post('/pay/transfer', { ...sent, mobile_phone_code: cid.value }),
    ).finally($message.loaded)
  }

  async function pay() {
    const shown = withdrawData.value!
    const answer = await send(shown)
    if (answer.success) {
      actualMoney.value = answer.result.received_amount
      quoted.value = false
      isPaid.value = true
    }
    void readBalances()
    if (answer.code === quoteChanged) await quote(shown)
    if (!answer.success) $message.error(answer.message)
    return answer
  }

  const { busy, submit: withdrawDepositSubmit } = useSubmit(pay, {
    // As soon as the line is back, what was confirmed is asked for again: a smaller balance alone explains nothing.
    repeat: async () => (await readBalances()) && pay(),
  })

  return { withdrawData, quoted, quote, busy, withdrawDepositSubmit, actualMoney, isPaid }
}
