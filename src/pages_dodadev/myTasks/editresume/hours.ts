import { twoDigits } from '@/common/util/moment'
import { pickWheels } from '@/components/picker'

const hours = Array.from({ length: 24 }, (_, hour) => ({
  value: twoDigits(hour),
  text: `${twoDigits(hour)}时`,
}))
const hourOf = (time?: string) => time?.slice(0, 2) || undefined

/** The hours of the day in which somebody can work. Work at night ends before it begins. */
export async function pickHours(from?: string, to?: string) {
  const chosen = await pickWheels([() => hours, () => hours], {
    title: '选择工作时间',
    headings: ['开始时间', '结束时间'],
    chosen: [hourOf(from) ?? '09', hourOf(to) ?? '18'],
  })
  return chosen && { start_time: `${chosen[0]}:00`, end_time: `${chosen[1]}:00` }
}
