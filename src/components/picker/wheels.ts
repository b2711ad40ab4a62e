import { isSameValue, type Choice } from '../choice'

export type Value = string | number

/** What one wheel offers, by what the wheels to its left stand at. */
export type Wheel = (left: Value[]) => readonly Choice[]

/**
 * Where the wheels stand for these values. One that is not on offer, such as the 31st in a shorter month, becomes the
 * nearest below it, else the first.
 */
export function settle(wheels: Wheel[], wanted: readonly (Value | undefined)[]) {
  const stands: Value[] = []
  for (const [place, wheel] of wheels.entries()) {
    const offered = wheel(stands)
    const value = wanted[place]
    const chosen =
      offered.find((choice) => isSameValue(choice.value, value)) ??
      (typeof value === 'number' ? offered.findLast((choice) => Number(choice.value) < value) : undefined) ??
      offered[0]
    if (!chosen) break
    stands.push(chosen.value)
  }
  return stands
}

const numbers = (from: number, to: number, unit: string): Choice[] =>
  Array.from({ length: Math.max(1, to - from + 1) }, (_, index) => ({
    value: from + index,
    text: `${from + index}${unit}`,
  }))

export type DateUnit = 'month' | 'day' | 'minute'
const lengths = { month: 2, day: 3, minute: 5 }

const partsOf = (date: Date) => [
  date.getFullYear(),
  date.getMonth() + 1,
  date.getDate(),
  date.getHours(),
  date.getMinutes(),
]

/** Where the wheels begin: a day that isn't allowed any more becomes the nearest, and not the same one of another year. */
export const beginOf = (wanted: Date, first: Date, last: Date) =>
  partsOf(wanted < first ? first : wanted > last ? last : wanted)

/**
 * Year, month and so on down to the unit, from the first moment to the last. With the last before the first only the
 * last is offered.
 */
export function dateWheels(unit: DateUnit, first: Date, last: Date): Wheel[] {
  const [from, to] = [partsOf(first < last ? first : last), partsOf(last)]
  const whole = ([year, month]: Value[]) => [
    [0, 0],
    [1, 12],
    [1, new Date(Number(year), Number(month), 0).getDate()],
    [0, 23],
    [0, 59],
  ]
  return [...'年月日时分'].slice(0, lengths[unit]).map((name, place) => (left) => {
    const isEdge = (edge: number[]) => left.every((value, index) => value === edge[index])
    const [lowest, highest] = whole(left)[place]!
    return numbers(isEdge(from) ? from[place]! : lowest!, isEdge(to) ? to[place]! : highest!, name)
  })
}

export const timeWheels: Wheel[] = [() => numbers(0, 23, '时'), () => numbers(0, 59, '分')]

export interface Branch extends Choice {
  children?: readonly Branch[]
}

const depthOf = (branches: readonly Branch[]): number =>
  branches.length ? 1 + Math.max(...branches.map(({ children = [] }) => depthOf(children))) : 0

/** The entries of a tree that the values lead through, from the top. */
export function wayThrough(tree: readonly Branch[], values: readonly unknown[]) {
  const way: Branch[] = []
  for (const value of values) {
    const next = (way.at(-1)?.children ?? (way.length ? [] : tree)).find((branch) => isSameValue(branch.value, value))
    if (!next) break
    way.push(next)
  }
  return way
}

/** A wheel for each level of the tree; a branch that ends early leaves the others empty. */
export const treeWheels = (tree: readonly Branch[]): Wheel[] =>
  Array.from(
    { length: Math.max(1, depthOf(tree)) },
    (_, level) => (left) => (level ? (wayThrough(tree, left)[level - 1]?.children ?? []) : tree),
  )
