/*
 * Keeps a WebSocket open for the signed-in user and acts on what the server sends through it.
 * `init` opens it, `onopen` starts a chain of heartbeats, and a close leads through `lost` to
 * another `init` after three seconds. The fields `socket`, `wanted` and `timers` decide together
 * whether that happens, so they have to change together. Messages can renew the stored user and
 * the permissions, after which `onUserRenewed` is called.
 */
import { storage } from '@/platform/storage'
import { $config } from '../config'
import { $http } from '../service/http'
import { lineTakenOver } from '@contract/system'
import { getStoredUserInfo, getToken, onSignOut, sameSession } from '../service/session'
import { PERMISSION_MENU, USER_INFO } from '../service/sessionKeys'

declare module '@/platform/storage' {
  interface StoredValues {
    // Lists of older versions, which are only removed.
    first_messageList: unknown
    message_update: unknown
    message_listData: unknown
    message_msgLists: unknown
    sysUserPermission: unknown
  }
}

const firstHeartbeat = 5_000
const heartbeat = 60_000
const reconnection = 3_000

interface Incoming {
  cmd?: string
  code?: number
  result?: Record<string, unknown>
}

/**
 * A base without a scheme is completed with the page's origin. Replacing just the leading `http`
 * keeps an `s` behind it, so `https:` becomes `wss:`.
 */
function socketAddress(base: string, path: string, userId: string, origin = globalThis.location?.origin) {
  const absolute = /^https?:/.test(base) ? base : `${origin}${base}`
  return `${absolute.replace(/^http/, 'ws')}/${path}/${userId}`
}

/** One connection to the main back end for the signed-in user, opened again whenever it breaks. */
class SocketClient {
  socketStart = false
  /** Told when a message has changed the stored user. */
  onUserRenewed = () => {}
  /**
   * Set from `init` until the connection is lost or closed; while it is set, another `init` does
   * nothing.
   */
  private socket?: WebSocket
  private path = ''
  private timers = new Set<ReturnType<typeof setTimeout>>()
  /** False after `closeSocket`: a connection that was ended on purpose stays closed. */
  private wanted = false

  /**
   * Does nothing without an address or a stored user id. A reconnection passes the path alone, so
   * `onOpen` runs for the first connection and not for those that replace it.
   */
  init(path: string, onOpen?: () => void) {
    const userId = getStoredUserInfo().id
    if (!$config.apiUrl || !userId || this.socket) return
    this.path = path
    this.wanted = true
    // The token travels as a protocol name, since a browser lets a page set no headers here.
    const socket = new WebSocket(socketAddress($config.apiUrl, path, userId), ['tarvo', getToken()])
    this.socket = socket
    socket.onopen = () => {
      this.socketStart = true
      onOpen?.()
      this.later(firstHeartbeat, () => this.beat())
    }
    socket.onmessage = ({ data }) => this.receive(data)
    // An error is always followed by a close.
    socket.onclose = ({ code }) => {
      // Has to come before `lost`, which reads `wanted` to decide about reconnecting.
      if (code === lineTakenOver) this.wanted = false
      this.lost(socket)
    }
  }

  /**
   * A message is dropped, not queued, while the connection isn't open. The callback runs before
   * this returns; true means handed to the socket, not received by the server.
   */
  send(message: object, callback?: (accepted: boolean) => void) {
    const accepted = this.socket?.readyState === WebSocket.OPEN
    if (accepted) this.socket!.send(JSON.stringify({ ...message, userUid: getStoredUserInfo().id }))
    callback?.(accepted)
  }

  closeSocket() {
    this.wanted = false
    this.stopTimers()
    this.socket?.close()
    this.socket = undefined
    this.socketStart = false
  }

  /**
   * The next beat is planned only after this one was sent, so the chain ends with the connection
   * and `onopen` begins a new one.
   */
  private beat() {
    this.send({ type: '心跳' }, (accepted) => accepted && this.later(heartbeat, () => this.beat()))
  }

  private lost(socket: WebSocket) {
    // The close event arrives late. By then `closeSocket` may have let this socket go and `init`
    // opened another, whose timers must keep running.
    if (this.socket !== socket) return
    this.socket = undefined
    this.socketStart = false
    // Before the reconnection is planned, or its timer would be cleared too.
    this.stopTimers()
    if (this.wanted) this.later(reconnection, () => this.init(this.path))
  }

  private later(ms: number, action: () => void) {
    const timer = setTimeout(() => {
      this.timers.delete(timer)
      action()
    }, ms)
    this.timers.add(timer)
  }

  private stopTimers() {
    this.timers.forEach(clearTimeout)
    this.timers.clear()
  }

  private receive(text: string) {
    let message: Incoming
    try {
      message = JSON.parse(text) as Incoming
    } catch {
      return
    }
    if (message.cmd === 'heartcheck') return
    if (message.code === 101) void this.renewUser(message.result ?? {})
    if (message.code === 1001) (['first_messageList', 'message_update'] as const).forEach((key) => storage.remove(key))
  }

  private async renewUser(fields: Record<string, unknown>) {
    // The fields of the message are laid over the stored user, so those it doesn't mention stay.
    storage.set(USER_INFO, { ...getStoredUserInfo(), ...fields })
    this.onUserRenewed()
    // Taken before the request: if the session has changed when the answer comes, these
    // permissions belong to somebody else and are dropped.
    const isSame = sameSession()
    const answer = await $http
      .get('/sys/permission/getUserPermissionByToken', { scope: 'applets' })
      .catch(() => undefined)
    if (!answer?.success || !isSame()) return
    storage.set('auth', answer.result.auth)
    storage.set(PERMISSION_MENU, answer.result.menu)
    this.onUserRenewed()
    for (const key of [
      'sysUserPermission',
      'first_messageList',
      'message_listData',
      'message_msgLists',
      'message_update',
    ] as const) {
      storage.remove(key)
    }
  }
}

export const socketClient = new SocketClient()
onSignOut(() => socketClient.closeSocket())
