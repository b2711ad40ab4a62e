import type { Endpoint, PageRequest, PageResult } from './envelope'
import type { Intention } from './intention'

/** `type` of a merchant's material. */
export const materialKinds = { copy: 0, pictures: 1, video: 2 } as const
export type MaterialKind = (typeof materialKinds)[keyof typeof materialKinds]

/** `type` of a combination: what stands beside its copy. */
export const viewKinds = { pictures: 0, video: 1 } as const
export type ViewKind = (typeof viewKinds)[keyof typeof viewKinds]

/** `usage_status` of a combination, for one platform. */
export const usageStates = {
  unused: 0,
  used: 1,
  /** A talent has it and hasn't handed anything in yet. */
  waiting: 2,
} as const
export type UsageState = (typeof usageStates)[keyof typeof usageStates]

export const materialLimits = {
  name: 24,
  copy: 2000,
  /** Pictures of one set. */
  pictures: 10,
  /** Combinations that are saved together. */
  combinations: 7,
  /** Picture sets and videos of one group. */
  views: { ordinary: 10, member: 100 },
} as const

/** A group of the merchant's ready-made works, which tasks hand out to talents. The misspelt names are those on the wire. */
export interface MaterialProduct {
  id: string
  name: string
  create_time: string
  /** Copies, picture sets, videos. */
  conutData0: number
  conutData1: number
  conutData2: number
  /** Combinations that nobody has used. */
  conutData3: number
  /** Combinations that no task uses yet, on the platform that was asked for. */
  no_use_combination: number
}

export interface MaterialProductInfo {
  id: string
  name: string
  combination_count_list: { usage_status: UsageState; total: number }[]
}

export interface Material {
  id: string
  material_product_id: string
  type: MaterialKind
  /** The text, the comma-joined pictures, or the video. */
  material_content: string
  copy_name: string
  /** Who has added it. */
  resume_name: string
  resume_avatar: string
  create_time: string
  update_time: string
}

export interface Combination {
  id: string
  material_product_id: string
  combination_name: string
  copywriting_content: string
  type: ViewKind
  view_id: string
  view_content: string
  usage_status: UsageState
  update_time: string
}

export interface CombinationDetail extends Combination {
  copyResumeName: string
  copyresumeAvatar: string
  copyTime: string
  viewResumeName: string
  viewresumeAvatar: string
  viewTime: string
  /** The talents who have published it. */
  userList: { user_nickname: string; user_profile_picture: string; platform: string; usage_time: string }[]
}

/** Written on one page together with its media, and not made of materials that stand in the group. */
export type NewCombination = Pick<Combination, 'copywriting_content' | 'type' | 'view_content'>

/** `list` holds ids. */
type Several = Endpoint<{ list: string[] }, null>
/** 0 the newest first, 1 the oldest. */
type Sort = 0 | 1

/** Who adds a material is the merchant who asks, whatever is sent. */
export interface MaterialsApi {
  'GET /materialModule/pageMaterialProducts': Endpoint<
    PageRequest & { platform?: number | '' },
    PageResult<MaterialProduct>
  >
  'GET /materialModule/findMaterialProductsById': Endpoint<
    { id: string; platform?: number | string },
    MaterialProductInfo
  >
  /** Answers the new group's id. */
  'POST /materialModule/saveMaterialProducts': Endpoint<{ name: string } & Partial<Intention>, string>
  'POST /materialModule/updateMaterialProducts': Endpoint<{ id: string; name: string }, null>
  'POST /materialModule/delBatchMaterialProducts': Several

  'GET /materialModule/pageMaterial': Endpoint<
    PageRequest & { material_product_id: string; type: MaterialKind; name?: string; sort?: Sort },
    PageResult<Material>
  >
  'GET /materialModule/findMaterialById': Endpoint<{ id: string }, Material>
  'POST /materialModule/saveMaterial': Endpoint<
    { material_product_id: string; type: MaterialKind; material_content: string } & Partial<Intention>,
    null
  >
  /** Copies only. */
  'POST /materialModule/updateMaterial': Endpoint<{ id: string; copy_name?: string; material_content?: string }, null>
  'POST /materialModule/delBatchMaterial': Several

  'GET /materialModule/pageCombination': Endpoint<
    PageRequest & {
      material_product_id: string
      usage_status?: UsageState | ''
      combination_name?: string
      sort?: Sort
      platform?: number | string
    },
    PageResult<Combination>
  >
  'GET /materialModule/findCombinationById': Endpoint<{ id: string }, CombinationDetail>
  /** Pairs a copy with a picture set or a video of the same group. */
  'POST /materialModule/saveCombination': Endpoint<{ copyid: string; view_id: string } & Partial<Intention>, null>
  'POST /materialModule/updateCombination': Endpoint<
    { id: string; combination_name?: string; copywriting_content?: string; view_id?: string },
    null
  >
  'POST /materialModule/delBatchCombination': Several
  'POST /task/announce/saveCombination': Endpoint<
    { material_product_id: string; combination_list: NewCombination[] } & Partial<Intention>,
    null
  >
}

declare module './envelope' {
  interface Api extends MaterialsApi {}
}
