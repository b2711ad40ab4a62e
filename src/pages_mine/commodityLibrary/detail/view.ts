import type { CommissionGoodsDetail } from '@contract/goods/library'

/** The single items that a package holds; what is no longer sold has no record. */
export const packageItems = (detail?: CommissionGoodsDetail) =>
  (detail?.suite_info?.specAccesses ?? [])
    .filter(({ spec }) => !!spec)
    .map(({ spec: { id, goods_name: name, image }, spec_count: spec }) => ({ id, name, image, spec }))

export type PackageItem = ReturnType<typeof packageItems>[number]

/** A package's own texts come before those of its goods. */
export function textCards(detail?: CommissionGoodsDetail) {
  const texts = detail?.suite_info?.installationlist ?? detail?.installationlist
  return [
    { title: '套餐功效', text: texts?.efficacy },
    { title: '套餐卖点', text: texts?.selling_point },
    { title: '套餐用法用量', text: texts?.package_usage_and_dosage },
  ]
}
