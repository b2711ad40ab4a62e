import { packBuiltApp } from './core/builtApp'
import { StartProblem } from './core/schema'
import { setting } from './core/setting'
import { startServer } from './server'

const port = Number(setting('PORT', '8080'))

try {
  if (!Number.isInteger(port) || port < 0 || port > 65535) {
    throw new StartProblem(`PORT must be a number up to 65535, not "${process.env.PORT}".`)
  }
  const server = await startServer(port, setting('DATA_DIR', './.data'))
  console.log(`Tarvo合伙 is at http://localhost:${server.port}`)
  void packBuiltApp()
  for (const signal of ['SIGINT', 'SIGTERM'] as const) {
    process.once(signal, () => void server.stop().then(() => process.exit(0)))
  }
} catch (error) {
  if (!(error instanceof StartProblem)) throw error
  console.error(error.message)
  process.exit(1)
}
