import { randomKey } from '@/platform/randomKey'
import type { Intention } from '@contract/intention'
import { isNoAnswer } from '../service/http'
import { MinCache as $cache } from '../util/MinCache'
import { withFilesNamed } from '../util/uploadedFiles'

interface Open {
  fields: string
  /** What the user wants by it. */
  wish: string
  key: string
}
declare module '@/common/util/MinCache' {
  interface CachedValues {
    [intention: `intention ${string}`]: Open
  }
}

/**
 * The same with its files named, which lie at new places once they go up again, and whichever version of a record was read
 * for it: what has arrived may have raised it.
 */
const wishOf = (text: string) => withFilesNamed(text).replace(/"version":\d+,?/g, '')

/**
 * For whatever pays, orders or places. Sends what the user has confirmed under a key of its own, by which the
 * server knows repetitions: a lost answer is asked for again, and nothing happens twice. Belongs into the
 * action of a `useSubmit` or the order of a `payOrder`.
 *
 *     const { confirmed } = useIntention()
 *     const { submit } = useSubmit(() => confirmed(task, (sent) => $http.post('/task/info/save', sent)))
 *
 * Until an answer has come, the same fields are the same intention, and so is a file that has gone up again. Call
 * `renew` where the user confirms anew, such as after another quote. With a name the intention outlives the page: where
 * the form does so too, whoever opens the app again after a lost answer sends the same once more. A `useForm` has its
 * own.
 */
export function useIntention(name?: string) {
  const kept = name && (`intention ${name}` as const)
  let open = (kept && $cache.get(kept)) || undefined
  function remember(next?: Open) {
    open = next
    if (kept && next) $cache.set(kept, next, 7 * 86_400)
    else if (kept) $cache.delete(kept)
  }

  function isOpen(fields: object) {
    const text = JSON.stringify(fields)
    return open?.fields === text || open?.wish === wishOf(text)
  }

  async function confirmed<Fields extends object, Answer>(
    fields: Fields,
    send: (sent: Fields & Intention) => Promise<Answer>,
  ) {
    const text = JSON.stringify(fields)
    const mine = isOpen(fields) ? open! : { fields: text, wish: wishOf(text), key: randomKey() }
    remember(mine)
    // The server knows the repetition by its key only as long as it is the same to the letter.
    const sent = { ...(mine.fields === text ? fields : (JSON.parse(mine.fields) as Fields)), intention_key: mine.key }
    // Without any answer the server may have acted all the same.
    const answer = await send(sent).catch((failure) => (isNoAnswer(failure) ? send(sent) : Promise.reject(failure)))
    if (open === mine) remember()
    return answer
  }

  return {
    confirmed,
    renew: () => remember(),
    /** These fields were sent, and nobody knows what became of it. */
    isUnanswered: isOpen,
  }
}
