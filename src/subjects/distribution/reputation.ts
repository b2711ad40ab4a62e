const colours: Record<string, string> = { 高: 'var(--green-word)', 中: 'var(--amber-word)', 低: 'var(--red-word)' }

/** A score, a comma and a grade. Without the comma nothing is known. */
export function reputationOf(text: string | null | undefined) {
  const [, score = '', grade = ''] = /^([^,]*),(.*)$/s.exec(text ?? '') ?? []
  return { score: score || '-', grade: colours[grade] ? grade : '', color: colours[grade] }
}
