import { packBuiltApp } from './core/builtApp'
import { StartProblem } from './core/schema'
import { setting } from './core/setting'
import { people } from './seeds/people'
import { startServer } from './server'

const port = Number(setting('PORT', '8080'))

const accounts = Object.values(people).map(({ phone, who }) => `  ${phone}  ${who}`)

try {
  if (!Number.isInteger(port) || port < 0 || port > 65535) {
    throw new StartProblem(`PORT must be a number up to 65535, not "${process.env.PORT}".`)
  }
  const server = await startServer(port, setting('DATA_DIR', './.data'))
  const address = setting('APP_URL', `http://localhost:${server.port}`)
  console.log(
    [`Tarvo合伙 is at ${address}`, 'Sample accounts (the README has their password):', ...accounts].join('\n'),
  )
  // To whoever starts it again when it ends.
  process.send?.({ type: 'up' })
  void packBuiltApp()
  for (const signal of ['SIGINT', 'SIGTERM'] as const) {
    process.once(signal, () => void server.stop().then(() => process.exit(0)))
  }
} catch (error) {
  if (!(error instanceof StartProblem)) throw error
  console.error(error.message)
  process.exit(1)
}
