import { existsSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import type { Plugin, Rolldown } from 'vite'
import { entryPage, pageTable, tabBar } from '../src/shell/pageTable.ts'

type ChunkingContext = Rolldown.ChunkingContext

const source = fileURLToPath(new URL('../src', import.meta.url))
const fileOf = (path: string) => `${source}${path}.vue`
const builtPages = () => [...pageTable.keys()].filter((path) => path !== entryPage && existsSync(fileOf(path)))

/** Where the app can start, and where one tap leads from there. */
const startTab = '/pages/tabBar/message/index'
const guide = '/pages/guidePage/guidePage'
const firstScreens = [guide, '/pages_mine/login/first', startTab]
const announced = [guide, startTab].map(fileOf)
const tabs = tabBar.map(({ path }) => path)

/** What a start can show, and the tabs. */
export const firstFiles = [...firstScreens, ...tabs].map(fileOf)

/** All that a page needs before it can be drawn. */
function needsOf(paths: string[], context: ChunkingContext) {
  const needs = new Set(paths.map(fileOf))
  for (const id of needs) context.getModuleInfo(id)?.importedIds.forEach((needed) => needs.add(needed))
  return needs
}

/**
 * A slow line waits for every file anew. So what the first screens share with other pages comes as one file,
 * however many pages there are; the tabs add a second one.
 */
function sharedFile() {
  let files: [name: string, needs: Set<string>][] | undefined
  return (id: string, context: ChunkingContext) => {
    files ??= [
      ['first', needsOf(firstScreens, context)],
      ['tabs', needsOf(tabs, context)],
    ]
    return files.find(([, needs]) => needs.has(id))?.[0] ?? null
  }
}

const link = (attrs: Record<string, string>) => ({ tag: 'link', attrs, injectTo: 'head' as const })

/** A phone asks for six things at a time: later these small ones would keep the first screen's own data waiting. */
const firstIcons = tabBar.map(({ path, icon, activeIcon }) =>
  link({ rel: 'preload', as: 'image', href: path === startTab ? activeIcon : icon, fetchpriority: 'low' }),
)

const listOf = (paths: string[]) =>
  `{${paths.map((path) => `${JSON.stringify(path)}: () => import(${JSON.stringify(fileOf(path))})`).join(',\n')}}`

/** The app starts with the list of its first screens alone; the long rest comes with the first page that stands in it. */
const modules: Record<string, () => string> = {
  'virtual:pages': () => {
    const first = builtPages().filter((path) => [...firstScreens, ...tabs].includes(path))
    return `export const pages = ${listOf(first)}
      export const otherPages = async () => (await import('virtual:other-pages')).pages`
  },
  'virtual:other-pages': () =>
    `export const pages = ${listOf(builtPages().filter((path) => ![...firstScreens, ...tabs].includes(path)))}`,
}

/**
 * `virtual:pages` maps the path of each page whose file exists to a function that loads it. Only
 * pages become entry points of their own; the parts beside them are packed with the page. The entry
 * page is no such point: it comes with the app.
 */
export function pages(): Plugin {
  return {
    name: 'pages',
    config: () => ({
      build: {
        rolldownOptions: {
          output: {
            codeSplitting: {
              groups: [
                { name: 'app', tags: ['$initial'], priority: 2 },
                { name: sharedFile(), debugName: 'first screens', minShareCount: 2, priority: 1 },
                { name: 'shared', minShareCount: Math.ceil(builtPages().length / 15) },
              ],
            },
          },
        },
      },
    }),
    // On a slow line, asking for these files later costs a third of a second for each turn.
    transformIndexHtml: {
      order: 'post',
      handler: (_html, { bundle }) => {
        const files = Object.values(bundle ?? {}).flatMap((file) => {
          const isFirst =
            file.type === 'chunk' &&
            (file.facadeModuleId ? announced.includes(file.facadeModuleId) : file.name === 'first')
          if (!isFirst) return []
          const styles = [...(file.viteMetadata?.importedCss ?? [])]
          return [
            link({ rel: 'modulepreload', href: `/${file.fileName}`, crossorigin: '' }),
            ...styles.map((href) => link({ rel: 'preload', as: 'style', href: `/${href}`, crossorigin: '' })),
          ]
        })
        return bundle ? [...files, ...firstIcons] : []
      },
    },
    resolveId: (id) => (id in modules ? `\0${id}` : undefined),
    load: (id) => modules[id.slice(1)]?.(),
    configureServer(server) {
      const renew = (file: string) => {
        if (!file.endsWith('.vue') || !pageTable.has(file.slice(source.length, -4))) return
        for (const name in modules) {
          const module = server.moduleGraph.getModuleById(`\0${name}`)
          if (module) server.moduleGraph.invalidateModule(module)
        }
        server.ws.send({ type: 'full-reload' })
      }
      server.watcher.on('add', renew).on('unlink', renew)
    },
  }
}
