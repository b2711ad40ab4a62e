import { accessSync, constants, mkdirSync } from 'node:fs'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { createAdaptorServer, type ServerType } from '@hono/node-server'
import { app } from './core/app'
import { builtApp } from './core/builtApp'
import { holdFolder } from './core/folderLock'
import { keepClockIn } from './core/movedClock'
import { isSwitchedOn } from './core/operator'
import { closeDatabase, openDatabase } from './core/schema'
import './core/commands'
import './records'
import { setting } from './core/setting'
import { StartProblem } from './core/startProblem'
import { keepFilesIn } from './records/files/files'
import { openSockets } from './records/system/socket'
import { seed } from './seeds'
import { renewSamplePasswords } from './seeds/people'

// Last, since it answers every address that nothing else has answered.
app.get('*', builtApp)

function prepareFolder(folder: string) {
  try {
    mkdirSync(folder, { recursive: true })
    accessSync(folder, constants.W_OK)
  } catch (error) {
    throw new StartProblem(`The folder ${folder} can't be written to (${(error as Error).message}).`)
  }
}

const listen = (server: ServerType, port: number) =>
  new Promise<void>((resolve, reject) => {
    server.once('error', (error: NodeJS.ErrnoException) => {
      const taken = `Port ${port} is in use. Choose another one with PORT.`
      reject(error.code === 'EADDRINUSE' ? new StartProblem(taken) : error)
    })
    server.listen(port, resolve)
  })

/** Opens the database in the folder, seeds it when it is new, and answers on the port (0: any free one). */
export async function startServer(port: number, folder: string) {
  const server = createAdaptorServer({
    fetch: app.fetch,
    // 200 MB take an hour on a slow line. Where nothing moves for two minutes, nothing will come.
    serverOptions: { requestTimeout: 3_600_000 },
  })
  server.setTimeout(120_000)
  await listen(server, port)
  const { port: answering } = server.address() as AddressInfo
  const closeSockets = openSockets(server)
  let letGo = () => {}
  const stop = () => {
    closeSockets()
    closeDatabase()
    letGo()
    return new Promise((resolve) => {
      server.close(resolve)
      if ('closeAllConnections' in server) server.closeAllConnections()
    })
  }
  try {
    prepareFolder(folder)
    letGo = holdFolder(folder, answering)
    keepFilesIn(join(folder, 'files'))
    if (isSwitchedOn()) keepClockIn(join(folder, 'clock'))
    openDatabase(join(folder, 'tarvo.db'), seed, !!setting('TABLES_MAY_CHANGE', ''))
    return { port: answering, stop, samples: await renewSamplePasswords() }
  } catch (error) {
    await stop()
    throw error
  }
}
