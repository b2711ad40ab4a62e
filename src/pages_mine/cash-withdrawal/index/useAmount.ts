/*
 * Holds the typed amount and the chosen way of withdrawal, and applies the limits of that way.
 * Typing goes through typedLimits, which may switch the way to the bank card; setWhole fills in
 * the balance from the wallet instead.
 */
import { computed, ref } from 'vue'
import { useMoneyField } from '@/common/use/useMoneyField'
import { $message } from '@/services'
import { payTypes, type PayType } from '@contract/money'
import type { Wallet } from './useWallet'
import { alipayLimits, isTooLittleForCard, leastToCard, mostToAlipay, typedLimits } from './withdrawal'

/** How much is to be withdrawn, and by which way: each has its own limits. */
export function useAmount({ priceData, totalBalance, readBalances }: Wallet, explain: (text: string) => void) {
  const current = ref<PayType>(payTypes.alipay)

  function useCard() {
    $message.error(`提现金额大于${mostToAlipay}元请使用银行卡提现`)
    current.value = payTypes.bankCard
  }
  // The way and balance are read at each call, so a switch counts from the next input on. An empty
  // field has no limits.
  const field = useMoneyField((typed) =>
    typed ? typedLimits(current.value, totalBalance.value, { useCard, explain }) : [],
  )

  async function setWhole() {
    // Reading may fail, so the balance is checked once more before use.
    if (!priceData.value) await readBalances()
    const balance = priceData.value?.balance
    if (balance === undefined) return
    // Alipay takes a part of a large balance: of 350 yuan it fills in 200. For a card, too small a
    // balance is refused and the field stays as it is.
    if (current.value === payTypes.alipay) field.putAll(balance, alipayLimits)
    else if (isTooLittleForCard(balance)) $message.error(`银行卡提现金额最低为${leastToCard}元`)
    else field.putAll(balance)
  }

  return { current, field, setWhole, isBankCardDisabled: computed(() => isTooLittleForCard(field.amount.value)) }
}
