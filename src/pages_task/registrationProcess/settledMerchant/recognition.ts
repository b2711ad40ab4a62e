import { recognised, type Paper, type TypedEntry } from '@/subjects/merchants/entryForm'
import { $http } from '@/services'
import type { MerchantEntry, RecognisedWords } from '@contract/merchants'

/**
 * Fills in what the server reads on a photographed paper. Only the answer about the latest picture counts, and only
 * for fields in which nothing has been typed since it was picked: nobody's correction is overwritten.
 */
export function useRecognition(entry: TypedEntry) {
  const latest: Partial<Record<string, number>> = {}
  const typed = new Set<keyof MerchantEntry>()

  return {
    typed: (field: keyof MerchantEntry) => void typed.add(field),
    picking({ name }: Paper) {
      typed.clear()
      latest[name] = (latest[name] ?? 0) + 1
    },
    async read({ name, read }: Paper, imageUrl: string) {
      if (!read) return
      const mine = latest[name]
      const answer = await $http.get(`/task/imageIdentify/${read}`, { imageUrl }).catch(() => undefined)
      // Whoever has chosen the other kind of entry meanwhile has no such picture any more.
      if (!answer?.success || mine !== latest[name] || entry[name] !== imageUrl) return
      const { words_result: found } = JSON.parse(answer.result) as RecognisedWords
      for (const [item, field] of Object.entries(recognised)) {
        const words = found[item]?.words
        if (words && !typed.has(field)) Object.assign(entry, { [field]: words })
      }
    },
  }
}
