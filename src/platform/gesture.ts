/**
 * Counts what the user does. Leaving a field by tapping a button is one gesture: what the field answers and
 * what the button does belong to the same number.
 */
let count = 0
export const gesture = () => count

for (const beginning of ['pointerdown', 'keydown']) globalThis.addEventListener?.(beginning, () => count++, true)
