import { PhoneError } from './phoneError'

/** Only pages that came over https, or from this very machine, have a service worker; elsewhere each start needs a line. */
const workers = () => (import.meta.env.PROD ? globalThis.navigator?.serviceWorker : undefined)

/** Lets the phone keep the app's own files, and look for newer ones, which the next start takes. */
export async function keepAppFiles() {
  const phone = workers()
  if (!phone) return
  const isFirst = !phone.controller
  const takenOver = new Promise((resolve) => phone.addEventListener('controllerchange', resolve, { once: true }))
  const registration = await phone.register('/sw.js')
  if (!isFirst) return void (await registration.update())
  // What was loaded before the worker was there passes it now. The browser has it at hand.
  await takenOver
  const folders = ['/assets/', '/static/images/'].map((folder) => location.origin + folder)
  for (const { name } of performance.getEntriesByType('resource'))
    if (folders.some((folder) => name.startsWith(folder))) await fetch(name)
}

const longestWait = 60_000
/** A version with all that it brings along takes less. */
const neededRoom = 10 * 1024 * 1024

async function isFull() {
  const { quota = Infinity, usage = 0 } = (await globalThis.navigator?.storage?.estimate().catch(() => undefined)) ?? {}
  return quota - usage < neededRoom
}

/** Has the newest files in place for the next start. Fails where they can't be reached. */
export async function renewAppFiles() {
  try {
    const registration = await workers()?.getRegistration()
    if (!registration) {
      if ((await fetch('/', { method: 'HEAD' })).ok) return
      throw new Error('no answer')
    }
    await registration.update()
    // The app looks for newer files by itself, too: they may be nearly there.
    const coming = registration.installing
    if (!coming) return
    await new Promise<void>((resolve, reject) => {
      setTimeout(() => reject(new Error('too slow')), longestWait)
      coming.addEventListener('statechange', () =>
        coming.state === 'redundant' ? reject(new Error('not installed')) : resolve(),
      )
    })
  } catch {
    throw new PhoneError((await isFull()) ? '手机存储空间不足，请清理后再试' : '网络异常，请重试')
  }
}

/** What was opened besides the first screens. A start needs none of it. */
async function openedFiles() {
  if (!globalThis.caches) return []
  return (await caches.keys()).filter((name) => name.startsWith('opened '))
}

export async function openedSize() {
  let size = 0
  for (const name of await openedFiles()) {
    const cache = await caches.open(name)
    for (const file of await cache.matchAll()) size += (await file.blob()).size
  }
  return size
}

export async function removeOpened() {
  for (const name of await openedFiles()) await caches.delete(name)
}
