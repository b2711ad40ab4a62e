/// <reference lib="webworker" />

/**
 * The service worker: it keeps the app's own files on the phone, so that a start needs a line for nothing but data.
 *
 * Files that the build names by their content never change. So a new version can take over at once: open pages find
 * their files as before, and whoever starts the app next gets the new document with the files that belong to it.
 */
declare const self: ServiceWorkerGlobalScope
/** Put in front by the build. */
declare const VERSION: string

/** What every start needs. It comes with the version, or the version doesn't come. */
const start = `start ${VERSION}`
/** What users have opened besides, which can be cleared away. */
const opened = `opened ${VERSION}`

const document = '/'
/** Everything else is answered by the back end, or gets its own page there. */
const isPage = /^\/($|pages\w*\/|components\/)/
const isAppFile = /^\/(assets|config|static(?!\/html))\//
const isNamedByContent = (path: string) => path.startsWith('/assets/')

async function fetchFile(path: string) {
  const answer = await fetch(path, { cache: isNamedByContent(path) ? 'default' : 'no-cache' })
  if (!answer.ok) throw new Error(`${path} answers ${answer.status}`)
  return answer
}

async function keep(cache: string, path: string) {
  const known = isNamedByContent(path) ? await caches.match(path) : undefined
  await (await caches.open(cache)).put(path, known ?? (await fetchFile(path)))
}

/** File by file, since a whole cache goes only once nobody holds it any more. */
async function removeOpened() {
  for (const name of await caches.keys()) {
    if (!name.startsWith('opened ')) continue
    const cache = await caches.open(name)
    for (const file of await cache.keys()) await cache.delete(file)
  }
}

/** On a full phone it takes the place of what was opened besides: otherwise no newer version would ever come. */
const keepForStart = (path: string) =>
  keep(start, path).catch(async (refusal: Error) => {
    if (refusal.name !== 'QuotaExceededError') throw refusal
    await removeOpened()
    await keep(start, path)
  })

/** What was opened in earlier versions, under the names that it has in this one. */
async function openedBefore(files: string[]) {
  const before = new Set<string>()
  for (const name of await caches.keys()) {
    if (!name.startsWith('opened ')) continue
    for (const { url } of await (await caches.open(name)).keys()) before.add(new URL(url).pathname)
  }
  const withoutHash = (path: string) => path.replace(/-[\w-]{8}(?=\.\w+$)/, '')
  const names = new Set([...before].map(withoutHash))
  return [
    ...[...before].filter((path) => !isNamedByContent(path)),
    ...files.filter((path) => names.has(withoutHash(path))),
  ]
}

/** One after the other, so that the line stays free for what the user does meanwhile. */
async function install() {
  const list = await (await fetchFile(`/assets/files-${VERSION}.json`)).json()
  const { first, others } = list as { first: string[]; others: string[] }
  const page = await fetchFile(document)
  for (const path of first) await keepForStart(path)
  // Last: where there is a document, the version is whole.
  await (await caches.open(start)).put(document, page)
  for (const path of await openedBefore(others)) await keep(opened, path).catch(() => {})
  await self.skipWaiting()
}

/** Older files go when no page is open that could ask for them. */
async function tidy() {
  const pages = await self.clients.matchAll({ type: 'window', includeUncontrolled: true })
  if (pages.length || self.registration.installing || self.registration.waiting) return
  for (const name of await caches.keys()) if (name !== start && name !== opened) await caches.delete(name)
}

const find = async (path: string) =>
  (await caches.match(path, { cacheName: start })) ??
  (await caches.match(path, { cacheName: opened })) ??
  (await caches.match(path))

/**
 * The newest version that is whole, whoever brought it: while a former worker has anything to do, even for minutes, the
 * browser lets the next one wait, and a start mustn't.
 */
async function newestDocument() {
  for (const cacheName of (await caches.keys()).reverse()) {
    const kept = cacheName.startsWith('start ') && (await caches.match(document, { cacheName }))
    if (kept) return kept
  }
}

/** Whoever asked gets the file whatever becomes of its copy: a full phone takes none. */
async function fetchAndKeep(event: FetchEvent, path: string) {
  const answer = await fetch(event.request)
  if (answer.status === 200) {
    const copy = answer.clone()
    event.waitUntil(caches.open(opened).then((cache) => cache.put(path, copy)))
  }
  return answer
}

self.addEventListener('install', (event) => event.waitUntil(install()))
self.addEventListener('activate', (event) => event.waitUntil(self.clients.claim()))
self.addEventListener('fetch', (event) => {
  const { request } = event
  const { origin, pathname } = new URL(request.url)
  // Players ask for parts of a file, and get them from the server alone.
  if (request.method !== 'GET' || origin !== self.location.origin || request.headers.has('Range')) return
  // A phone without any room may not even read what it keeps.
  const unread = () => undefined
  if (request.mode !== 'navigate') {
    if (isAppFile.test(pathname))
      event.respondWith(
        find(pathname)
          .catch(unread)
          .then((kept) => kept ?? fetchAndKeep(event, pathname)),
      )
  } else if (isPage.test(pathname)) {
    event.waitUntil(tidy())
    event.respondWith(
      newestDocument()
        .catch(unread)
        .then((kept) => kept ?? fetch(request)),
    )
  }
})

// Keeps the names above out of the other files; the build takes it away.
export {}
