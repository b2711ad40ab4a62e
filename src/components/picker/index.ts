import { toValue, type MaybeRefOrGetter } from 'vue'
import { moment, twoDigits, type MomentInput } from '@/common/util/moment'
import { openSheet } from '@/platform/overlay'
import type { Choice } from '../choice'
import {
  beginOf,
  dateWheels,
  timeWheels,
  treeWheels,
  wayThrough,
  type Branch,
  type DateUnit,
  type Value,
  type Wheel,
} from './wheels'

/**
 * The one sheet in which something is picked. Each of these opens it and answers with what was confirmed, or with
 * nothing when the user thought better of it:
 *
 *     const level = await pickOne(levels, { title: '选择工作等级', chosen: task.task_level })
 *     if (level !== undefined) task.task_level = level
 *
 * Regions have `pickRegion` beside this file. A form has rows that do all this by themselves: `ChoiceRow`, `DateRow`
 * and `RegionRow`.
 */
interface Options<Chosen> {
  title?: string
  /** What the sheet begins with. */
  chosen?: Chosen
}

interface Names {
  /** Above the wheels. */
  headings?: string[]
  /** For screen readers alone, where nobody else misses them. */
  names?: readonly string[]
}

const wheelSheet = () => import('./WheelSheet.vue')

/** Wheels side by side. What one offers may depend on those to its left. */
export const pickWheels = (
  wheels: MaybeRefOrGetter<Wheel[]>,
  { title = '请选择', chosen = [], ...names }: Options<readonly (Value | undefined)[]> & Names = {},
) => openSheet<Value[]>(wheelSheet, { title, chosen, ...names, wheels: () => toValue(wheels) })

export async function pickOne<Of extends Value>(
  choices: MaybeRefOrGetter<readonly Choice<Of>[]>,
  { title, chosen }: Options<Value | null> = {},
) {
  const values = await pickWheels([() => toValue(choices)], { title, chosen: [chosen ?? undefined] })
  return values?.[0] as Of | undefined
}

export const pickSeveral = <Of extends Value>(
  choices: MaybeRefOrGetter<readonly Choice<Of>[]>,
  { title = '请选择', chosen = [], most = Infinity }: Options<readonly Value[]> & { most?: number } = {},
) => openSheet<Of[]>(() => import('./SeveralSheet.vue'), { title, chosen, most, choices: () => toValue(choices) })

export interface DateLimits {
  first?: MomentInput
  last?: MomentInput
}

const dateNames = ['年', '月', '日', '时', '分']
const forms = { month: 'YYYY-MM', day: 'YYYY-MM-DD', minute: 'YYYY-MM-DD HH:mm' }

/** "YYYY-MM-DD", or by the unit "YYYY-MM" or "YYYY-MM-DD HH:mm". It begins with today. */
export async function pickDate({
  title = '选择日期',
  chosen,
  unit = 'day',
  first,
  last,
}: Options<string | null> & DateLimits & { unit?: DateUnit } = {}) {
  const from = moment(first || '1950-01-01').dateTime()
  const to = moment(last || moment().add(10, 'years')).dateTime()
  const begin = beginOf(moment(chosen).dateTime(), from, to)
  const values = await pickWheels(dateWheels(unit, from, to), { title, chosen: begin, names: dateNames })
  if (!values) return undefined
  const [year = 0, month = 1, day = 1, hour = 0, minute = 0] = values.map(Number)
  return moment(new Date(year, month - 1, day, hour, minute)).format(forms[unit])
}

/** "HH:mm". */
export async function pickTime({ title = '选择时间', chosen }: Options<string | null> = {}) {
  const begin = chosen || moment().format('HH:mm')
  const values = await pickWheels(timeWheels, {
    title,
    chosen: begin.split(':').map(Number),
    names: dateNames.slice(3),
  })
  return values?.map(twoDigits).join(':')
}

/** An entry of a tree, answered with those above it, from the top. */
export async function pickPath<Of extends Branch>(
  tree: MaybeRefOrGetter<readonly Of[]>,
  { title, chosen = [], names }: Options<readonly Value[]> & Names = {},
) {
  const values = await pickWheels(() => treeWheels(toValue(tree)), { title, chosen, names })
  return values && (wayThrough(toValue(tree), values) as Of[])
}
