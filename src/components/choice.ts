/** Something to choose: an entry of a dictionary as it comes, or one that a page writes with `value` and `text`. */
export interface Choice<Value extends string | number = string | number> {
  value: Value
  text?: string
  name?: string
}

export const textOf = ({ text, name }: Pick<Choice, 'text' | 'name'>) => text ?? name ?? ''

/** Records hold a code as a number or as its digits, dictionaries too. */
export const isSameValue = (one: unknown, other: unknown) => `${one ?? ''}` === `${other ?? ''}`

/** What the value is called in the list; nothing while the list lacks it. */
export const nameIn = (choices: readonly Choice[], value: unknown) =>
  textOf(choices.find((choice) => isSameValue(choice.value, value)) ?? {})

/** Tells the second of a double tap on what is chosen: a list that loads anew would blink twice. */
export function doubleTaps() {
  let tapped = 0
  return (isChosen: boolean) => {
    const isDouble = isChosen && Date.now() - tapped < 1000
    tapped = Date.now()
    return isDouble
  }
}
