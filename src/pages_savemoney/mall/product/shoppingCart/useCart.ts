/*
 * Holds the rows of a cart and derives the rest from them: `selected`, `all` and `total` follow
 * whenever a row's `selected` or `quantity` changes.
 */
import { computed, ref } from 'vue'
import { $cal } from '@/common/util/money'

/** Sample goods, until the shop has a cart. */
const sample = ['699.00', '799.00', '899.00', '999.00'].map((price, id) => ({
  id,
  price,
  quantity: 1,
  selected: false,
  name: ['山茶花保湿面霜', '轻便休闲运动鞋', '头戴式降噪耳机', '三人速开帐篷'][id]!,
  picture: `/static/images/goods/${['cream', 'sneaker', 'headphones', 'tent'][id]!}.png`,
}))
export type CartRow = (typeof sample)[number]

export function useCart() {
  // Copies the rows, so that one cart's changes never reach the sample or another cart.
  const rows = ref(sample.map((row) => ({ ...row })))
  const selected = computed(() => rows.value.filter((row) => row.selected))
  const all = computed({
    get: () => !!rows.value.length && selected.value.length === rows.value.length,
    set: (value) => rows.value.forEach((row) => void (row.selected = value)),
  })
  const total = computed(() =>
    selected.value.reduce((sum, { price, quantity }) => $cal.accAdd(sum, $cal.accMul(price, quantity)), 0),
  )
  // Rows are matched by identity, so pass those taken from `rows` or `selected`, not copies.
  const remove = (gone: CartRow[]) => void (rows.value = rows.value.filter((row) => !gone.includes(row)))
  return { rows, selected, all, total, remove }
}
