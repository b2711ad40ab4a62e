export function gradeOf(score: unknown) {
  const known = Number(score) || 0
  if (known >= 80) return '高'
  return known >= 60 ? '中' : '低'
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
