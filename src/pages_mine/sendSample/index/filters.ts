/*
 * Builds the groups of choices for the filter sheet and the values it starts with. The caller
 * supplies the product types, while the rankings and the recommendations are fixed.
 */
import type { FilterGroup, FilterValues } from '@/components/FilterSheet.vue'

const ranking = (name: string, title: string): FilterGroup => ({
  name,
  title,
  choices: [
    { value: 1, text: '从高到低' },
    { value: 2, text: '从低到高' },
  ],
})

export const groupsWith = (types: { type_name: string; serial_number: number }[]): FilterGroup[] => [
  ranking('price_ranking', '价格排名'),
  ranking('sales_ranking', '销量排名'),
  ranking('total_ranking', '总佣排名'),
  {
    name: 'product_type',
    title: '产品类型',
    choices: types.map(({ type_name: text, serial_number: value }) => ({ value, text })),
  },
  {
    name: 'money_making',
    title: '赚钱推荐',
    choices: [
      { value: 1, text: '流量品' },
      { value: 2, text: '高佣产品' },
    ],
  },
]

/**
 * The names do not depend on the types, so an empty list yields all five, each mapped to ''. A
 * group added to groupsWith gets its start value here by itself.
 */
export const begin = (): FilterValues => Object.fromEntries(groupsWith([]).map(({ name }) => [name, '']))
