import type { Endpoint } from '../envelope'

/** A partner's store in the WeChat mini program: a row of the table "XCXFXDPGL". */
export interface StoreInfo {
  id: string
  store_avatar: string
  store_name: string
  brief_introduction: string
  /** The partner's contact card in enterprise WeChat, as a picture of its QR code. */
  personal_wechat_qr_code: string
}

export interface StoresApi {
  /** Always the caller's own; nothing for users without a store. */
  'GET /wxdistribution/getStoreInfo': Endpoint<{ id: string }, StoreInfo | null>
}

declare module '../envelope' {
  interface Api extends StoresApi {}
}

declare module '../forms/tables' {
  interface TableRecords {
    XCXFXDPGL: StoreInfo
  }
}
