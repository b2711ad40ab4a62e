export function gradeOf(score: unknown) {
  const known = Number(score) || 0
  if (known >= 80) return '高'
  return known >= 60 ? '中' : '低'
}

const colours: Record<string, string> = {
  danger: 'var(--red)',
  red: 'var(--red)',
  success: 'var(--green)',
  green: 'var(--green)',
  gray: '#999',
  dark: '#555',
}
/** The colour of a rule's badge. */
export const colourOf = (theme: string) => colours[theme] ?? '#999'
