/*
 * Builds a small piece of source in memory with the project's own Vite configuration and shows it
 * in a browser page without any server. The build yields a list of files, and the page's requests
 * are intercepted and answered from that list. The document served at the root links the built
 * styles and starts the entry script.
 */
import { extname } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { Page } from 'playwright-core'
import { build, type Rollup } from 'vite'

const root = fileURLToPath(new URL('..', import.meta.url))
const origin = 'http://pieces.test/'
/**
 * An extension that is missing here gets no content type, so new kinds of assets need an entry.
 */
const types: Record<string, string> = {
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.mp3': 'audio/mpeg',
  '.mp4': 'video/mp4',
}

/** Builds what the source imports, with everything it needs. */
async function bundle(source: string) {
  const piece = {
    name: 'piece',
    // The source gets an id under src, as if it were a file there, so its relative imports count
    // from that folder. The load hook then supplies the text for that id.
    resolveId: (id: string) => (id === 'piece' ? `${root}src/piece.ts` : undefined),
    load: (id: string) => (id === `${root}src/piece.ts` ? source : undefined),
  }
  // With write off, the output is returned instead of being put on disk.
  const made = await build({
    root,
    configFile: `${root}vite.config.ts`,
    logLevel: 'error',
    publicDir: false,
    plugins: [piece],
    build: { write: false, minify: false, rollupOptions: { input: 'piece' } },
  })
  // Vite's type also allows a list or a watcher. The cast relies on a single output and no
  // watching.
  return (made as Rollup.RollupOutput).output
}

/** Opens a page that holds nothing of the app but what the source draws, for parts that many pages share. */
export async function openPiece(page: Page, source: string) {
  const files = await bundle(source)
  const entry = files.find((file) => file.type === 'chunk' && file.isEntry)!.fileName
  const styles = files.filter(({ fileName }) => fileName.endsWith('.css'))
  const links = styles.map(({ fileName }) => `<link rel="stylesheet" href="/${fileName}">`).join('')
  const html = `<!doctype html><meta name="viewport" content="width=device-width">${links}<div id="app"></div><script type="module" src="/${entry}"></script>`
  // Has to be set before the goto, because nothing else answers for this origin. An unknown path
  // gets a 404, so a missing asset shows up as a failed request.
  await page.route(`${origin}**`, (route) => {
    const path = new URL(route.request().url()).pathname.slice(1)
    if (!path) return route.fulfill({ contentType: 'text/html', body: html })
    const file = files.find(({ fileName }) => fileName === path)
    if (!file) return route.fulfill({ status: 404 })
    // A chunk carries its code as text, while an asset may be text or bytes, and Buffer.from takes
    // either.
    const body = file.type === 'chunk' ? file.code : Buffer.from(file.source)
    return route.fulfill({ contentType: types[extname(path)], body })
  })
  await page.goto(origin)
}

/** One of the demonstrations under src/dev/pieces, as the app would draw it. */
export const openDemonstration = (page: Page, name: string) =>
  openPiece(
    page,
    `import { createApp, h } from 'vue'
    import '@/styles/base.css'
    import Piece from '@/dev/pieces/${name}.vue'
    createApp(() => h('div', { id: 'frame' }, [h(Piece), h('div', { id: 'overlays' })])).mount('#app')`,
  )
