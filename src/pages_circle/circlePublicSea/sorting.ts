import { twoDigits } from '@/common/util/moment'
import type { PoolOrder } from '@contract/customers/activity'

export const sorts: { field: PoolOrder; label: string }[] = [
  { field: 'order_amount', label: '购买金额' },
  { field: 'time', label: '活跃时间' },
  { field: 'credit_score', label: '健康分' },
]

export interface Sorting {
  by: PoolOrder
  ascending: boolean
}

/** A second tap turns the order round; another one begins with the highest. */
export const flip = ({ by, ascending }: Sorting, field: PoolOrder): Sorting => ({
  by: field,
  ascending: by === field && !ascending,
})

/** "02:03:04", with as many hours as it takes. */
export const clockText = (seconds: number) =>
  [seconds / 3600, (seconds / 60) % 60, seconds % 60].map(twoDigits).join(':')
