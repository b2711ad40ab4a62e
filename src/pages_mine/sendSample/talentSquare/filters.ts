import type { FilterGroup, FilterValues } from '@/components/FilterSheet.vue'
import type { SquareFilter } from '@contract/distribution/profiles'

/** What the square can be narrowed to. A range is sent as its place in the row. */
const row = (name: SquareFilter, title: string, texts: string[], first = 1): FilterGroup => ({
  name,
  title,
  choices: [{ value: '', text: '全部' }, ...texts.map((text, at) => ({ value: at + first, text }))],
})
const sales = ['1w以下', '1w-10w', '10w-100w', '100w-500w', '500w-1000w', '1000w以上']

export const groups: FilterGroup[] = [
  row('is_collaborated', '达人是否被添加', ['未被添加', '已被添加'], 0),
  row('is_view', '达人是否被查看', ['未被查看', '已被查看'], 0),
  row('fans_screen', '粉丝数', ['10w以下', '10w-100w', '100w-300w', '300w-500w', '500w-1000w', '1000w以上']),
  row('sales_screen', '销售额', sales),
  row('koubei_screen', '口碑', ['60分以上', '70分以上', '80分以上', '90分以上']),
  row('live_sales_screen', '直播销售额', sales),
  row('live_sales_average_screen', '场均直播销售额', sales),
  row('live_screen', '直播场次数', ['0-20', '21-40', '41-60', '61-80', '81-100', '100以上']),
]

/** At first only those whom nobody works with yet. */
export const begin = (): FilterValues => ({
  ...Object.fromEntries(groups.map(({ name }) => [name, ''])),
  is_collaborated: 0,
})
