import type { Endpoint, Nothing, PageRequest, PageResult } from './envelope'

/** One entry of a server dictionary; tree dictionaries use `text` and `children`. */
export interface DictItem {
  id: string
  value: string | number
  name?: string
  text?: string
  /** 1 = in use. */
  state?: number
  key?: string
  /** Of a kind of work: its picture, and the style of the line under its name. */
  code?: string
  sign?: string
  children?: DictItem[]
  /** Values and texts from the top of the tree down to this node, joined by ",". */
  all_value?: string
  all_text?: string
}

export interface AppVersionInfo {
  /** 0 none, 1 may be declined, 2 forced, -1 a test version for manual checks. */
  type: number
  version: string
  description: string
  /** 0 a full package, 1 a resource package. */
  hotUpdate: number
  apkUrl: string
  /** Phone brands whose market carries the app, comma-joined, lower case. */
  appMarketplace: string
}

/** A version that has been published. */
export interface AppVersionRecord {
  id: string
  version: string
  create_time: string
  /** Its release notes, in markdown. */
  description: string
}

export interface CarouselPicture {
  id: string
  title: string
  picture: string
}

export interface Announcement {
  id: string
  version: number
  /** 0: this user hasn't been shown it yet. */
  is_read: number
  announcement_content: string
}

/** An article of the platform that staff pass on to chats. */
export interface SharedArticle {
  id: string
  sharing_title: string
  article_overview: string
  share_title_image: string
  share_linkurl: string
  share_time: string
}

/** Ends a line for good: its user has opened others since, and each that came back would end another one. */
export const lineTakenOver = 4001

export interface SystemApi {
  'GET /sys/common/getEncryptedString': Endpoint<Nothing, string>
  'GET /sys/common/getUUID': Endpoint<Nothing, string>
  'GET /global/sysGlobalVariable/public/queryAll': Endpoint<Nothing, { code: string; value: string }[]>
  'POST /global/public/buriedPoint/save': Endpoint<{ type: number }, null>
  /** Of today: who is new, and how often people have tapped what is counted. For operations staff. */
  'GET /operation/usage': Endpoint<Nothing, { newUsers: number; taps: number }>
  'GET /dict/dictDictionary/findDict': Endpoint<{ tableName: string; parentId?: string | number }, DictItem[]>
  'GET /dict/dictDictionary/list': Endpoint<{ tableName: string }, DictItem[]>
  'GET /dict/dictDictionary/findTreeDict': Endpoint<{ tableName: string; parentId?: string | number }, DictItem[]>
  'GET /system/sysAppVersion/updateVersion': Endpoint<
    { app?: string; appId: number; version: string; wgtVersion: string },
    AppVersionInfo
  >
  'GET /appversion/versionList': Endpoint<PageRequest, PageResult<AppVersionRecord>>
  'GET /appversion/versionInfo': Endpoint<{ id: string }, AppVersionRecord>
  'POST /homepage/carouselChart': Endpoint<{ position: string }, CarouselPicture[]>
  'GET /commmon/public/agreement': Endpoint<{ title: string }, { title: string; content: string }>
  'GET /global/public/key/config': Endpoint<{ type: number; config_key: string }, { config_value: string }>
  'GET /share/info/getShareList': Endpoint<PageRequest, PageResult<SharedArticle>>
  'POST /announcement/newest': Endpoint<Nothing, Announcement | null>
  'POST /announcement/read': Endpoint<{ id: string; version: number }, null>
}

declare module './envelope' {
  interface Api extends SystemApi {}
}

/** A setting of the platform: a row of the table "XMPZ". */
export interface ConfiguredValue {
  id: string
  type: string
  name: string
  config_key: string
  config_value: string
}

declare module './forms/tables' {
  interface TableRecords {
    XMPZ: ConfiguredValue
  }
}
