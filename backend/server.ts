/*
 * Starts the back end on one port and one data folder, and hands back a way to stop it. The port
 * is bound first, since the folder is then held under the number that was really given. Files,
 * clock and database are set up only after that hold. If a step after the binding fails,
 * everything is stopped again before the error goes on to the caller.
 */
import { accessSync, constants, mkdirSync } from 'node:fs'
import type { AddressInfo } from 'node:net'
import { join, resolve } from 'node:path'
import { createAdaptorServer, type ServerType } from '@hono/node-server'
import { app } from './core/app'
import { builtApp } from './core/builtApp'
import { holdFolder } from './core/folderLock'
import { keepClockIn } from './core/movedClock'
import { isServedToOthers, isSwitchedOn } from './core/operator'
import { keepDatabaseToOwner } from './core/ownersOnly'
import { closeDatabase, openDatabase } from './core/schema'
import { isSealedWithKnownKey } from './core/secrets'
import './core/commands'
import './records'
import { setting } from './core/setting'
import { StartProblem } from './core/startProblem'
import { keepFilesIn } from './records/files/files'
import { giveBackPayouts } from './records/money/payouts'
import { openSockets } from './records/system/socket'
import { seed } from './seeds'
import { renewSamplePasswords } from './seeds/people'

// Last, since it answers every address that nothing else has answered.
app.get('*', builtApp)

const keyNotice =
  'SECRETS_KEY is not set: identity, phone and card numbers are sealed with a key that everybody can read in the source. ' +
  'It has to be set before the first start with a database, and can’t be set later.'

/** A full disk, or what belongs to somebody else, in the words of Node.js or of the database. */
function readable(error: unknown, folder: string) {
  const { code = '', message } = error as NodeJS.ErrnoException
  // ENOSPC or EACCES fits the first half, and SQLITE_IOERR_WRITE the second, which is open at its
  // end. ERR_INVALID_ARG_TYPE fits neither because of its underscores, so a mistake in the code
  // keeps its own error and stack.
  return /^E[A-Z]+$|^SQLITE_(READONLY|CANTOPEN|PERM|FULL|IOERR|BUSY|PROTOCOL)/.test(code)
    ? new StartProblem(`The folder ${folder} can't be written to (${message}).`)
    : error
}

const listen = (server: ServerType, port: number) =>
  new Promise<void>((resolve, reject) => {
    // A taken port is reported as an event and not thrown by listen(), so this has to be in place
    // before the call.
    server.once('error', ({ code, message }: NodeJS.ErrnoException) => {
      const problem = code === 'EADDRINUSE' ? 'is in use' : `can't be used (${message})`
      reject(new StartProblem(`Port ${port} ${problem}. Choose another one with PORT.`))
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
  // Does nothing until the folder is held, so stop() can run after a failure at an earlier step.
  let letGo = () => {}
  const stop = () => {
    closeSockets()
    closeDatabase()
    letGo()
    return new Promise((resolve) => {
      server.close(resolve)
      // close() waits for open connections to end, and one kept alive would delay it. Not every
      // kind of server in ServerType has this method.
      if ('closeAllConnections' in server) server.closeAllConnections()
    })
  }
  try {
    mkdirSync(folder, { recursive: true })
    accessSync(folder, constants.W_OK)
    letGo = holdFolder(folder, answering)
    keepFilesIn(join(folder, 'files'))
    if (isSwitchedOn()) keepClockIn(join(folder, 'clock'))
    const notices = isServedToOthers() && isSealedWithKnownKey ? [keyNotice] : []
    const begin = () => {
      notices.unshift(`A new database was begun in ${resolve(folder)}.`)
      seed()
    }
    keepDatabaseToOwner(folder, 'tarvo.db')
    openDatabase(join(folder, 'tarvo.db'), begin, !!setting('TABLES_MAY_CHANGE', ''))
    giveBackPayouts()
    // The await has to stay inside the try: a returned promise that fails later would skip the
    // catch, and the port would stay taken.
    return { port: answering, stop, samples: await renewSamplePasswords(), notices }
  } catch (error) {
    await stop()
    throw readable(error, folder)
  }
}
