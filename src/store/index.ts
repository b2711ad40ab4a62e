import { reactive } from 'vue'
import { authApi } from '@/common/service/authApi'
import { $http } from '@/common/service/http'
import { getToken, getStoredUserInfo, keepToken, onSignOut } from '@/common/service/session'
import { ENCRYPTED_STRING, PERMISSION_MENU, ROLE_INFO, USER_INFO } from '@/common/service/sessionKeys'
import { $cache } from '@/common/util/MinCache'
import { storage, type StoredKey } from '@/platform/storage'
import type { LoginFields, RoleInfo, StaffInfo, UserInfo } from '@contract/people/account'
import type { BroadcastNotice } from '@contract/goods/shop'
import type { DictItem } from '@contract/system'
import { space } from './space'

declare module '@/common/util/MinCache' {
  interface CachedValues {
    userInformation: StaffInfo
    administrativeDivisionData: DictItem[]
  }
}

/** Values that pages hand to each other; they live until the app is closed or the user leaves. */
const handedOver = () => ({
  address: {} as Record<string, unknown>,
  fodderText: '',
  bayWindowList: [] as BroadcastNotice[],
  taskTotal: '' as string | number,
})

const namesOf = ({ id = '', username = '', realname = '', avatar = '' }: Partial<UserInfo>) => ({
  userid: id,
  username,
  realname,
  nickname: realname,
  avatar,
})

/** The session lies in the phone's storage; this is its picture for the screens. */
export const session = () => ({
  token: getToken(),
  userInfo: getStoredUserInfo(),
  ...namesOf(getStoredUserInfo()),
  roleInfo: (storage.get(ROLE_INFO) || {}) as Partial<RoleInfo>,
  permissions: storage.get(PERMISSION_MENU) || [],
  encryptedString: storage.get(ENCRYPTED_STRING) || '',
  registrationId: storage.get('registration_id') || '',
})

const state = reactive({ ...session(), ...handedOver() })

const set =
  <Key extends keyof typeof state>(field: Key, storedUnder?: StoredKey) =>
  (value: (typeof state)[Key]) => {
    if (storedUnder) storage.set(storedUnder, value as never)
    state[field] = value
  }

const mutations = {
  SET_TOKEN(token: string) {
    keepToken(token)
    state.token = token
  },
  SET_INFO(userInfo: Partial<UserInfo>) {
    storage.set(USER_INFO, userInfo)
    Object.assign(state, { userInfo }, namesOf(userInfo))
  },
  SET_ROLEINFO: set('roleInfo', ROLE_INFO),
  SET_ENCRYPTED: set('encryptedString', ENCRYPTED_STRING),
  SET_ADDRESS: set('address'),
  SET_FODDERTEXT: set('fodderText'),
  SET_BAYWINDOWLIST: set('bayWindowList'),
  SET_TASKTOTAL: set('taskTotal'),
}

onSignOut(() => Object.assign(state, session(), handedOver()))

/** The signed-in user's staff record as it was last read; it is renewed with `renewStaff`. */
export const staffInfo = () => $cache.get('userInformation')

/** Keeps the staff record, and brings the stored user up to date with it (a new role shows its entries at once). */
export function keepStaffInfo(staff: StaffInfo) {
  $cache.set('userInformation', staff)
  const user = getStoredUserInfo()
  if (!user.id) return
  mutations.SET_INFO({
    ...user,
    phone: staff.phone ?? user.phone,
    roleId: staff.roleId ?? user.roleId,
    roleName: staff.roleName ?? user.roleName,
    officeName: staff.officeName,
    parentOfficeName: staff.parentOfficeName,
    isMember: staff.is_member,
    badges: staff.common_badges,
    haveThirdLogin: !!staff.wechat_openid,
    haveAddressBookPermissions: staff.have_address_book_permissions,
    createTime: staff.create_time,
  })
}

function withPaths(nodes: DictItem[], above?: DictItem): DictItem[] {
  return nodes.map((node) => {
    const join = (field: 'value' | 'text') =>
      [above?.[`all_${field}`], node[field]].filter((part) => part != null).join(',')
    const named = { ...node, all_value: join('value'), all_text: join('text') }
    return node.children ? { ...named, children: withPaths(node.children, named) } : named
  })
}

export async function keepRegions() {
  if ($cache.get('administrativeDivisionData')) return
  const answer = await $http.get('/dict/dictDictionary/findTreeDict', {
    tableName: 'dict_sqcc_departure_city',
    parentId: 0,
  })
  if (answer.success) $cache.set('administrativeDivisionData', withPaths(answer.result))
}

export function keepSession(result: { token: string; userInfo: UserInfo }) {
  // A link can lead to the sign-in while somebody else is signed in here, of whom the next user must see nothing.
  const { id } = getStoredUserInfo()
  if (id && id !== result.userInfo.id) authApi.logout().catch(() => {})
  // At once: if the app is closed now, it opens again as this user's, not as a guest's.
  storage.set('tourist_pattern', 0)
  mutations.SET_TOKEN(result.token)
  mutations.SET_INFO(result.userInfo)
}

const actions = {
  /** Signs in and fills the session; the staff record is there when it resolves. */
  async mLogin(fields: LoginFields) {
    const answer = await authApi.login(fields)
    if (answer.code !== 200) return answer
    keepSession(answer.result)
    mutations.SET_ROLEINFO(answer.result.role)
    keepRegions().catch(() => {})
    // Signed in is signed in: without the staff record the next show of the app asks again.
    const staff = await authApi.getStaff().catch(() => undefined)
    if (staff?.success && staff.result) keepStaffInfo(staff.result)
    return answer
  },
}

export const $store = Object.assign(state, mutations, actions, { space })
