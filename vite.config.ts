import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import components from 'unplugin-vue-components/vite'
import type { Plugin } from 'vite'
import { defineConfig } from 'vitest/config'
import { dvh } from './scripts/dvh.ts'
import { pages } from './scripts/pages-plugin.ts'
import { pictureSizes } from './scripts/pictureSizes.ts'
import { rpx } from './scripts/rpx.ts'
import { unitTests } from './scripts/unitTests.ts'
import { worker } from './scripts/worker-plugin.ts'

const folder = (path: string) => fileURLToPath(new URL(path, import.meta.url))
const backend = `http://127.0.0.1:${process.env.BACKEND_PORT ?? 8081}`

/** The icon font comes along with most of the kit's controls and outweighs them all. */
const icons: Plugin = {
  name: 'icons',
  load: (id) => (id.endsWith('/vant/es/icon/index.css') ? `@import '${folder('./src/styles/icons.css')}';` : undefined),
}

/**
 * Vant's controls stand in templates without an import; each brings its own styles. They come from files of their own:
 * through the kit's one entrance, every page would need all of them.
 */
function control(name: string) {
  if (!name.startsWith('Van')) return
  const folder = `vant/es/${name
    .slice(3)
    .replace(/\B[A-Z]/g, '-$&')
    .toLowerCase()}`
  return { name: 'default', from: `${folder}/index.mjs`, sideEffects: `${folder}/style/index` }
}

export default defineConfig({
  plugins: [
    pictureSizes(),
    vue(),
    pages(),
    worker(),
    icons,
    components({ dirs: [], resolvers: [control], dts: false }),
  ],
  resolve: { alias: { '@': folder('./src'), '@contract': folder('./contract') } },
  css: { postcss: { plugins: [dvh(), rpx()] } },
  define: { __APP_VERSION__: JSON.stringify(process.env.npm_package_version ?? '1.0.0') },
  // Charts and the editor are large, and come with the few pages that need them.
  build: { target: ['es2022', 'safari15.5'], chunkSizeWarningLimit: 600 },
  server: {
    proxy: Object.fromEntries(
      ['/api', '/partner', '/stats', '/files', '/upload', '/notify', '/exports', '/geocoder', '/operator'].map(
        (path) => [path, { target: backend, ws: path === '/api' }],
      ),
    ),
  },
  test: {
    projects: unitTests(folder('.')),
    globalSetup: ['./backend/testing/contractSchema.ts', './backend/testing/everyAnswer.ts'],
    environment: 'node',
    silent: 'passed-only',
    env: { TZ: 'Asia/Shanghai' },
    // A machine that many programs share can be late without a fault.
    testTimeout: 30_000,
    hookTimeout: 60_000,
    // Node.js can't read the styles that come with Vant's controls.
    server: { deps: { inline: ['vant'] } },
  },
})
