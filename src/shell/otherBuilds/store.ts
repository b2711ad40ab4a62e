/*
 * Extends the shared $store with the space object, a few fields that pages hand to one another,
 * and the mutations and actions that work on them. Logging in checks the answer and passes it to
 * keepSession, while the permission menu goes both into storage and into the state. Signing out
 * empties the handed-over fields.
 */
import { onSignOut } from '@/common/service/session'
import { PERMISSION_MENU } from '@/common/service/sessionKeys'
import { storage } from '@/platform/storage'
import { $store, authApi } from '@/services'
import { keepSession, session } from '@/store'
import type { LoginFields, MenuEntry } from '@contract/people/account'
import { setterOf } from './setterOf'
import { space } from './space'

const handedOver = () => ({
  welcome: '',
  shareLink: '',
  taskTextList: [] as unknown[],
  oneDayList: [] as unknown[],
  sevenDayList: [] as unknown[],
  isMsgGoSubsidy: false,
})

const state = Object.assign($store, { space }, handedOver())
onSignOut(() => Object.assign(state, handedOver()))

const set = setterOf(state)

const mutations = {
  // Fields left out become empty texts, and the nickname is always the real name.
  SET_NAME: ({ username = '', realname = '', welcome = '' }) =>
    void Object.assign(state, { username, realname, nickname: realname, welcome }),
  SET_AVATAR: set('avatar'),
  SET_PERMISSION_LIST(menu: MenuEntry[]) {
    storage.set(PERMISSION_MENU, menu)
    state.permissions = menu
  },
  SET_REGISTRATIONID(id: string) {
    storage.set('registration_id', id)
    state.registrationId = id
  },
  SET_TASKTEXTLIST: set('taskTextList'),
  SET_SHARELINK: set('shareLink'),
  SET_ONEDAYLIST: set('oneDayList'),
  SET_SEVENDAYLIST: set('sevenDayList'),
  SET_IS_MSG_GO_SUBSIDY: set('isMsgGoSubsidy'),
}

const actions = {
  async PhoneLogin(fields: LoginFields) {
    const answer = await authApi.phoneNoLogin(fields)
    if (answer.code !== 200) return Promise.reject(answer)
    const { userInfo } = answer.result
    // Changes a copy: the answer returned to the caller keeps the photo's address without the
    // suffix.
    keepSession({ ...answer.result, userInfo: { ...userInfo, photo: `${userInfo.photo}?v=2023` } })
    return answer
  },

  // Resolves even when the server fails, so a caller can go on signing out.
  Logout: () =>
    authApi.logout().then(
      () => {},
      () => {},
    ),

  async GetPermissionList() {
    const answer = await authApi.GetPermissionList()
    if (answer.code !== 200) return Promise.reject(answer)
    mutations.SET_PERMISSION_LIST(answer.result.menu)
    return answer
  },
}

const websocket = {
  async onSocketOpen() {
    const { socketClient } = await import('@/common/socket/socketClient')
    // Set before init, so that no renewal can arrive without a handler.
    socketClient.onUserRenewed = () => Object.assign(state, session())
    socketClient.init('websocket')
  },
}

export const store = Object.assign(state, mutations, actions, { websocket })
