import { spawn } from 'node:child_process'
import { createServer } from 'node:net'
import { endWithNpm } from './endWithNpm.mjs'
import { install, root } from './prepare.mjs'

install()
endWithNpm()

/** The app with hot reload on PORT; the back end starts anew when its code changes. */
const port = Number(process.env.PORT ?? 8080)

const isFree = (one) =>
  new Promise((resolve) => {
    const probe = createServer().once('error', () => resolve(false))
    probe.listen(one, () => probe.close(() => resolve(true)))
  })
/** The app finds the back end wherever it is, so whatever else runs here keeps its port. */
let backendPort = port + 1
while (!(await isFree(backendPort))) backendPort++

const start = (args, env) =>
  spawn(process.execPath, args, { cwd: root, stdio: 'inherit', env: { ...process.env, ...env } })

const children = [
  start(['node_modules/tsx/dist/cli.mjs', 'watch', '--clear-screen=false', 'backend/main.ts'], {
    PORT: backendPort,
    APP_URL: `http://localhost:${port}`,
    TABLES_MAY_CHANGE: 'yes',
  }),
  start(['node_modules/vite/bin/vite.js', '--port', port, '--strictPort'], { BACKEND_PORT: backendPort }),
]
const stop = () => children.forEach((child) => child.kill())
children.forEach((child) => child.on('exit', stop))
process.on('SIGINT', stop)
process.on('SIGTERM', stop)
