import { reactive } from 'vue'
import { longestSilence, type UploadOptions } from '@/common/util/uploadFile'

/** A file on its way up, or one that did not arrive and waits for another try. */
export interface Upload<Picked> {
  readonly id: number
  readonly file: Picked
  state: 'waiting' | 'sending' | 'failed'
  /** From 0 to 1. */
  progress: number
}

export type SendOptions = Required<Pick<UploadOptions, 'onProgress' | 'signal' | 'patient'>>

interface Options<Picked, Stored> {
  send(file: Picked, options: SendOptions): Promise<Stored>
  /** Told once for each file that has arrived, in the order of the pick. */
  stored(result: Stored, file: Picked): void
  /** Told when every file of a pick has been answered for. */
  ended(outcome: Outcome): void
}

export interface Outcome {
  arrived: number
  failed: number
  /** Why the last one failed. */
  reason?: unknown
}

/**
 * Sends files up one after another, whatever is picked meanwhile. A file that nothing is heard of lets the
 * next one pass; should its answer come after all, it is taken in.
 */
export function createUploads<Picked, Stored>({ send, stored, ended }: Options<Picked, Stored>) {
  const uploads = reactive<Upload<Picked>[]>([]) as Upload<Picked>[]
  const running = new Map<number, AbortController>()
  let reason: unknown
  let lastId = 0
  let line = Promise.resolve()

  const remove = (upload: Upload<Picked>) => {
    running.get(upload.id)?.abort()
    running.delete(upload.id)
    const place = uploads.findIndex(({ id }) => id === upload.id)
    if (place >= 0) uploads.splice(place, 1)
  }

  function arrive(upload: Upload<Picked>, result: Stored) {
    running.delete(upload.id)
    remove(upload)
    stored(result, upload.file)
  }

  function sendOne(upload: Upload<Picked>) {
    return new Promise<'arrived' | 'failed' | 'dropped'>((resolve) => {
      const attempt = new AbortController()
      running.set(upload.id, attempt)
      Object.assign(upload, { state: 'sending', progress: 0 })

      const giveUp = () => {
        upload.state = 'failed'
        resolve('failed')
      }
      let silence = setTimeout(giveUp, longestSilence)
      attempt.signal.addEventListener('abort', () => {
        clearTimeout(silence)
        resolve('dropped')
      })
      const onProgress = (share: number) => {
        upload.progress = share
        if (upload.state !== 'sending') return
        clearTimeout(silence)
        silence = setTimeout(giveUp, longestSilence)
      }
      send(upload.file, { onProgress, signal: attempt.signal, patient: true }).then(
        (result) => {
          if (attempt.signal.aborted) return
          const late = upload.state === 'failed'
          clearTimeout(silence)
          arrive(upload, result)
          resolve('arrived')
          if (late) ended({ arrived: 1, failed: 0 })
        },
        (why) => {
          if (attempt.signal.aborted) return
          clearTimeout(silence)
          reason = why
          giveUp()
        },
      )
    })
  }

  async function sendPick(pick: Upload<Picked>[]) {
    const outcome = { arrived: 0, failed: 0, dropped: 0 }
    reason = undefined
    for (const upload of pick) {
      const wanted = uploads.some(({ id }) => id === upload.id)
      outcome[wanted ? await sendOne(upload) : 'dropped']++
    }
    if (outcome.arrived || outcome.failed) ended({ arrived: outcome.arrived, failed: outcome.failed, reason })
  }

  const queue = (pick: Upload<Picked>[]) => (line = line.then(() => sendPick(pick)))

  return {
    uploads,

    add(files: Picked[]) {
      const from = uploads.length
      uploads.push(...files.map((file) => ({ id: ++lastId, file, state: 'waiting' as const, progress: 0 })))
      return queue(uploads.slice(from))
    },

    retry(upload: Upload<Picked>) {
      if (upload.state !== 'failed') return line
      running.get(upload.id)?.abort()
      upload.state = 'waiting'
      return queue([upload])
    },

    /** Takes a file out, also in the middle of its way. */
    remove,

    stop: () => [...uploads].forEach(remove),
  }
}
