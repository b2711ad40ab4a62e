/**
 * Sorts a score into three grades and maps badge themes to colours. The negated comparison counts
 * NaN, from undefined or text, as poor.
 */
export const isPoor = (score: unknown) => !(Number(score) >= 60)

export function gradeOf(score: unknown) {
  if (isPoor(score)) return '低'
  return Number(score) >= 80 ? '高' : '中'
}

const colours: Record<string, string> = {
  danger: 'var(--red-word)',
  red: 'var(--red-word)',
  success: 'var(--green-word)',
  green: 'var(--green-word)',
  gray: 'var(--text-light)',
  dark: '#555',
}
/** The colour of a rule's badge. */
export const colourOf = (theme: string) => colours[theme] ?? 'var(--text-light)'
