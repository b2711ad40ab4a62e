import type { Endpoint, PageRequest, PageResult } from '../envelope'

/** A group of the merchant's ready-made works, which tasks hand out to talents. */
export interface MaterialProduct {
  id: string
  name: string
  create_time: string
  /** Combinations that no task uses yet, on the platform that was asked for. */
  no_use_combination: number
}

/** Goods of the WeChat shop. */
export interface DistributionGoods {
  id: string
  goods_name: string
}

export interface MaterialsApi {
  'GET /materialModule/pageMaterialProducts': Endpoint<PageRequest & { platform?: number | '' }, PageResult<MaterialProduct>>
  'GET /wxdistribution/distributionGoodsList': Endpoint<
    PageRequest & { search: string; source_type: 1 },
    PageResult<DistributionGoods>
  >
}

declare module '../envelope' {
  interface Api extends MaterialsApi {}
}
