/*
 * Adds a service worker to the built app and gives the dev server one that removes itself. During
 * a build it gathers the files that the start needs: entry chunks, those holding the modules in
 * firstFiles, whatever they import, and the pictures they name. The other built files go into a
 * second list. A hash over both lists, the page and the public folder becomes the version that
 * ties sw.js to its list.
 */
import { createHash } from 'node:crypto'
import { readFileSync, readdirSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { transformWithOxc, type Plugin, type Rolldown } from 'vite'
import { firstFiles } from './pages-plugin.ts'

const source = fileURLToPath(new URL('../src/platform/worker.ts', import.meta.url))

/** The files of these modules, with everything that they import. */
function filesOf(modules: string[], chunks: Rolldown.OutputChunk[]) {
  const files = new Set(
    chunks
      .filter(({ isEntry, moduleIds }) => isEntry || modules.some((id) => moduleIds.includes(id)))
      .map(({ fileName }) => fileName),
  )
  // A Set also visits what is added while it is walked, so this follows imports of imports, and
  // ends because a name enters once. A stylesheet matches no chunk and adds nothing further.
  for (const name of files) {
    const chunk = chunks.find(({ fileName }) => fileName === name)
    for (const needed of [...(chunk?.imports ?? []), ...(chunk?.viteMetadata?.importedCss ?? [])]) files.add(needed)
  }
  return [...files]
}

const textOf = (file: Rolldown.OutputChunk | Rolldown.OutputAsset) =>
  file.type === 'chunk' ? file.code : `${file.source}`

const isPicture = /^\/static\/.*\.(png|jpe?g|gif|svg)$/

/** The pictures that the code names, in whole or, as in "/static/my/${icon}.png", by a word that stands elsewhere in it. */
function picturesOf(text: string, all: string[]) {
  // For "/static/my/${icon}.png" the beginning is "/static/my/". The file /static/my/star.png then
  // leaves "star", and is kept if 'star' stands in quotes anywhere in the text.
  const words = new Set(text.match(/(?<=[`'"])[\w/-]+(?=[`'"])/g))
  const beginnings = [...new Set(text.match(/\/static\/[\w/-]+(?=\$)/g))]
  return all.filter((path) => {
    const isWord = (start: string) =>
      path.startsWith(start) && words.has(path.slice(start.length).replace(/\.\w+$/, ''))
    return isPicture.test(path) && (text.includes(path) || beginnings.some(isWord))
  })
}

/** Writes the service worker, and the list of the files that it keeps. Both change with any file of the app. */
export function worker(): Plugin {
  let publicDir = ''
  return {
    name: 'worker',
    enforce: 'post',
    configResolved: (config) => void (publicDir = config.publicDir),
    generateBundle: {
      order: 'post',
      async handler(_, bundle) {
        const document = bundle['index.html']
        if (!document) return
        const files = Object.values(bundle)
        const needed = filesOf(
          firstFiles,
          files.filter((file) => file.type === 'chunk'),
        )
        // The recursive listing contains folders too, which can't be read below. Sorting keeps the
        // hash independent of the order in which the disk lists them.
        const own = readdirSync(publicDir, { recursive: true, encoding: 'utf8' })
          .map((name) => `/${name.replaceAll('\\', '/')}`)
          .filter((path) => statSync(join(publicDir, path)).isFile())
          .sort()
        const first = [
          ...needed.map((name) => `/${name}`),
          ...picturesOf([document, ...needed.map((name) => bundle[name]!)].map(textOf).join('\n'), own),
        ]
        // These come from the bundle alone: a public file that isn't among the first ones is in
        // neither list.
        const others = files.map(({ fileName }) => `/${fileName}`).filter((path) => !first.includes(path))

        // Built files count by their names, the page and the public files by their content, as a
        // public file keeps its name when it changes.
        const hash = createHash('sha256').update(JSON.stringify([first, others, textOf(document)]))
        for (const path of own) hash.update(path).update(readFileSync(join(publicDir, path)))
        const version = hash.digest('hex').slice(0, 12)
        const { code } = await transformWithOxc(readFileSync(source, 'utf8'), source)
        // The source is transformed by itself, not bundled, and an export left in it would be a
        // syntax error in a classic script.
        const script = code.replace('export {};', '')
        const list = JSON.stringify({ first, others })
        this.emitFile({ type: 'asset', fileName: `assets/files-${version}.json`, source: list })
        // The name sw.js stays the same, so a new version in its first line is what lets the
        // browser notice a new worker.
        this.emitFile({ type: 'asset', fileName: 'sw.js', source: `const VERSION = '${version}'\n${script}` })
      },
    },
    // Whoever has opened the built app at the same address would go on seeing it.
    configureServer: (server) =>
      void server.middlewares.use('/sw.js', (_, response) => {
        // Skipping the wait lets this worker replace the old one while pages are still open; it
        // then unregisters and reloads them.
        response.setHeader('Content-Type', 'text/javascript')
        response.end(`self.addEventListener('install', () => self.skipWaiting())
          self.addEventListener('activate', async () => {
            await self.registration.unregister()
            for (const page of await self.clients.matchAll()) page.navigate(page.url)
          })`)
      }),
  }
}
