// @vitest-environment happy-dom
import { createApp, h, ref } from 'vue'
import { expect, it } from 'vitest'
import UWaterfall from './UWaterfall.vue'

interface Card {
  id: number
  number_likes: number
}
const cards = (...ids: number[]) => ids.map((id): Card => ({ id, number_likes: 5 }))
/**
 * Gives the component 20 ms to spread its items before the columns are read.
 */
const drawn = () => new Promise((resolve) => setTimeout(resolve, 20))

it('places what the list gains, counts likes on both sides, and begins anew once it is cleared', async () => {
  const list = ref(cards(1, 2, 3))
  const waterfall = ref<{ clear(): void; editItem(hint: object): void }>()
  const box = document.createElement('div')
  // Plays the parent of a v-model: what the component emits is written to `list` and passed down
  // again.
  createApp(() =>
    h(
      UWaterfall<Card>,
      {
        ref: waterfall,
        modelValue: list.value,
        'onUpdate:modelValue': (items: Card[]) => void (list.value = items),
        addTime: 0,
      },
      {
        default: ({ columnList }: { columnList: Card[] }) =>
          columnList.map(({ id, number_likes }) => `${id}:${number_likes} `),
      },
    ),
  ).mount(box)
  const columns = async () => {
    await drawn()
    return [...box.querySelectorAll('[id^=u-column-]')].map((column) => column.textContent!.trim())
  }
  expect(await columns()).toEqual(['1:5 3:5', '2:5'])
  // A new array with the old cards in front counts as a gain: card 4 joins the second column and
  // the others stay where they are.
  list.value = [...list.value, ...cards(4)]
  expect(await columns()).toEqual(['1:5 3:5', '2:5 4:5'])

  // Id and type come as text here and as numbers below; both must work, and '1' must add to 5 as a
  // number, giving 6.
  waterfall.value!.editItem({ id: '3', type: '1' })
  expect(await columns()).toEqual(['1:5 3:6', '2:5 4:5'])
  expect(list.value.map(({ number_likes }) => number_likes)).toEqual([5, 5, 6, 5])
  waterfall.value!.editItem({ id: 2, type: -1 })
  // No card has the id 9, so this must change nothing.
  waterfall.value!.editItem({ id: 9, type: 1 })
  expect(await columns()).toEqual(['1:5 3:6', '2:4 4:5'])

  waterfall.value!.clear()
  expect(await columns()).toEqual(['', ''])
  // Card 7 must land in the first column again, with none of the earlier cards coming back.
  list.value = cards(7, 8)
  expect(await columns()).toEqual(['7:5', '8:5'])
})
