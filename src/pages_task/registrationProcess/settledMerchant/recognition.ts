import { recognised, type Paper, type TypedEntry } from '@/subjects/merchants/entryForm'
import { $http } from '@/services'
import type { MerchantEntry, RecognisedWords } from '@contract/merchants'

/**
 * Fills in what the server reads on a photographed paper. Only the answer about the latest picture counts, and only
 * for fields in which nothing has been typed since it was picked: nobody's correction is overwritten.
 */
export function useRecognition(entry: TypedEntry) {
  /** When each paper was last picked and each field last typed, as a count of such steps. */
  let step = 0
  const latest: Partial<Record<keyof MerchantEntry, number>> = {}
  const touch = (name: keyof MerchantEntry) => void (latest[name] = ++step)

  return {
    typed: touch,
    picking: ({ name }: Paper) => touch(name),
    async read({ name, read }: Paper, imageUrl: string) {
      if (!read) return
      const mine = latest[name] ?? 0
      const answer = await $http.get(`/task/imageIdentify/${read}`, { imageUrl }).catch(() => undefined)
      // Whoever has chosen the other kind of entry meanwhile has no such picture any more.
      if (!answer?.success || mine !== (latest[name] ?? 0) || entry[name] !== imageUrl) return
      const { words_result: found } = JSON.parse(answer.result) as RecognisedWords
      for (const [item, field] of recognised) {
        const words = found[item]?.words
        if (words && (latest[field] ?? 0) <= mine) Object.assign(entry, { [field]: words })
      }
    },
  }
}
