import { existsSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import type { Plugin } from 'vite'
import { entryPage, pageTable } from '../src/shell/pageTable.ts'

const name = 'virtual:pages'
const source = fileURLToPath(new URL('../src', import.meta.url))
const builtPages = () => [...pageTable.keys()].filter((path) => existsSync(`${source}${path}.vue`))

/**
 * `virtual:pages` maps the path of each page whose file exists to a function that loads it. Only
 * pages become entry points of their own; the parts beside them are packed with the page. The entry
 * page is no such point: it comes with the app.
 */
export function pages(): Plugin {
  return {
    name: 'pages',
    // A slow line waits for every file anew, so what many pages use comes as one, and the app starts without it.
    config: () => ({
      build: {
        rolldownOptions: {
          output: {
            codeSplitting: {
              groups: [
                { name: 'app', tags: ['$initial'], priority: 1 },
                { name: 'shared', minShareCount: Math.ceil(builtPages().length / 15) },
              ],
            },
          },
        },
      },
    }),
    resolveId: (id) => (id === name ? `\0${name}` : undefined),
    load(id) {
      if (id !== `\0${name}`) return
      const entries = builtPages()
        .filter((path) => path !== entryPage)
        .map((path) => `${JSON.stringify(path)}: () => import(${JSON.stringify(`${source}${path}.vue`)})`)
      return `export const pages = {${entries.join(',\n')}}`
    },
    configureServer(server) {
      const renew = (file: string) => {
        if (!file.endsWith('.vue') || !pageTable.has(file.slice(source.length, -4))) return
        const module = server.moduleGraph.getModuleById(`\0${name}`)
        if (module) server.moduleGraph.invalidateModule(module)
        server.ws.send({ type: 'full-reload' })
      }
      server.watcher.on('add', renew).on('unlink', renew)
    },
  }
}
