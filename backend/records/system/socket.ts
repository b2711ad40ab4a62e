import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import type { ServerType } from '@hono/node-server'
import { WebSocket, WebSocketServer } from 'ws'
import { lineTakenOver } from '../../../contract/system'
import { callerOf } from '../../core/caller'
import { isTooOften } from '../../core/rates'

/**
 * The line on which the back end speaks first. The app opens "/api/websocket/USERID" and offers two
 * protocols, "tarvo" and its session token, since a browser lets a page set no header here.
 */
const path = /^\/api\/websocket\/(\d+)$/
const protocol = 'tarvo'

interface Line {
  socket: WebSocket
  userId: string
  token: string
  heard: boolean
}
const lines = new Set<Line>()

/** In a minute, on all phones of a user. An app says something every few seconds at most. */
const most = { lines: 60, words: 300 }

/** Whom a request for a line belongs to, if the session says so too. */
function admitted({ url = '', headers }: IncomingMessage) {
  const [, userId] = path.exec(url.split('?')[0]!) ?? []
  const [first, token = ''] = (headers['sec-websocket-protocol'] ?? '').split(',').map((name) => name.trim())
  if (!userId || first !== protocol || callerOf(token)?.id !== userId) return
  return isTooOften(`lines of ${userId}`, most.lines) ? undefined : { userId, token }
}

const isOpen = ({ socket, token }: Line) => socket.readyState === WebSocket.OPEN && !!callerOf(token)

const mostPhones = 5

/** A phone that no longer reads what it is told would fill the memory. */
const mostUnread = 256 * 1024

function say({ socket }: Line, message: object) {
  if (socket.bufferedAmount > mostUnread) socket.terminate()
  else socket.send(JSON.stringify(message))
}

/** Tells every phone on which the user is signed in. Code 101 renews fields of the stored user, 1001 the messages. */
export function tell(userId: string, message: { code: 101; result: object } | { code: 1001 }) {
  for (const line of lines) if (line.userId === userId && isOpen(line)) say(line, message)
}

/** A phone that said nothing for two rounds is gone, and so is one whose session has ended. */
function check() {
  for (const line of lines) {
    if (!line.heard || !isOpen(line)) line.socket.terminate()
    line.heard = false
  }
}

export function openSockets(server: ServerType) {
  const sockets = new WebSocketServer({ noServer: true, maxPayload: 16 * 1024, handleProtocols: () => protocol })
  const checking = setInterval(check, 120_000)

  server.on('upgrade', (request: IncomingMessage, connection: Duplex, head: Buffer) => {
    // A phone can be gone again before its answer is written.
    connection.on('error', () => connection.destroy())
    const owner = admitted(request)
    if (!owner) return connection.end('HTTP/1.1 401 Unauthorized\r\nConnection: close\r\n\r\n')
    sockets.handleUpgrade(request, connection, head, (socket) => {
      const line: Line = { socket, ...owner, heard: true }
      // Nobody has more phones in use; the oldest line is one that a phone has forgotten.
      const others = [...lines].filter(({ userId }) => userId === owner.userId)
      others
        .slice(0, Math.max(0, others.length + 1 - mostPhones))
        .forEach(({ socket: old }) => old.close(lineTakenOver))
      lines.add(line)
      socket.on('close', () => lines.delete(line))
      socket.on('error', () => socket.terminate())
      socket.on('message', () => {
        if (isTooOften(`words of ${owner.userId}`, most.words)) return socket.terminate()
        line.heard = true
        say(line, { cmd: 'heartcheck' })
      })
    })
  })

  return () => {
    clearInterval(checking)
    lines.forEach(({ socket }) => socket.terminate())
  }
}
