import { join } from 'node:path'
import { keepBuildIn, packBuiltApp } from './core/builtApp'
import { setting } from './core/setting'
import { StartProblem } from './core/startProblem'
import { people } from './seeds/people'
import { startServer } from './server'

const folder = setting('DATA_DIR', './.data')
const port = Number(setting('PORT', '8080'))

const accounts = Object.values(people).map(({ phone, who }) => `  ${phone}  ${who}`)

try {
  if (!Number.isInteger(port) || port < 0 || port > 65535) {
    throw new StartProblem(`PORT must be a number up to 65535, not "${process.env.PORT}".`)
  }
  const server = await startServer(port, folder)
  const address = setting('APP_URL', `http://localhost:${server.port}`)
  console.log([...server.notices, `Tarvo合伙 is at ${address}`, server.samples, ...accounts].join('\n'))
  // To whoever starts it again when it ends.
  process.send?.({ type: 'up' })
  void packBuiltApp()
  keepBuildIn(join(folder, 'builds')).catch((error) => console.error('The build can’t be kept:', error))
  let ending: Promise<never> | undefined
  const end = () => void (ending ??= server.stop().then(() => process.exit(0)))
  // They come twice, to the whole group and from whoever has started it. A second one must not cut the end short.
  for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, end)
  // Whoever has started it is gone, however that came about: nobody would know who still holds the port.
  process.once('disconnect', end)
} catch (error) {
  if (!(error instanceof StartProblem)) throw error
  console.error(error.message)
  process.exit(1)
}
