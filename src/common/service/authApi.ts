import { topPage, reLaunch } from '@/platform/pageStack'
import type { LoginFields } from '@contract/people/account'
import { $config } from '../config'
import { $http, isForAnother, onSessionRejected } from './http'
import { $message } from './message'
import { keepPlace } from './place'
import { forgetSession, getToken, setWorkAside } from './session'

export const signInPage = '/pages_mine/login/first'

export const authApi = {
  login: (fields: LoginFields) => $http.post('/sys/login', fields),

  phoneNoLogin: (fields: LoginFields) => $http.post('/sys/login', Object.assign(fields, { loginType: 2 })),

  getStaff: () => $http.get('/user/getStaff'),

  /** Forgets everything on this phone first, so it holds also when the server can't be reached. */
  logout: (token?: string) => $http.post('/sys/logout', { token: forgetSession() || token }),

  GetPermissionList: () => $http.get('/sys/permission/getUserPermissionByToken', { scope: 'phone' }),

  getFileAccessHttpUrl: (path: string, prefix = 'http') =>
    path.startsWith(prefix) ? path : `${$config.staticDomainURL}/${path}`,

  /** Reports a finished daily reward task. */
  setMyTasks: (type: string, id: string) => $http.get('/daily/tasks/setMyTasks', { id, type }),
}

/** Ends the session and shows a page to sign in, whether or not the server hears of it. */
export function leaveSession(page = signInPage) {
  if (isForAnother()) return
  authApi.logout().catch(() => {})
  if (topPage()?.path !== page) reLaunch(page)
}

/** The server has ended the session, in the middle of whatever its user was doing. */
export function loseSession() {
  setWorkAside()
  leaveSession()
}

/** The server wants to know who asks. */
export function signInAgain() {
  const wasSignedIn = !!getToken()
  if (!wasSignedIn) keepPlace()
  loseSession()
  // Everybody wonders why the page is gone.
  $message.error(wasSignedIn ? '登录已失效，请重新登录。' : '请先登录')
}
onSessionRejected(signInAgain)
