import type { AddressParts } from '@/common/util/locate'
import type { DictItem } from '@contract/system'

const named = (regions: DictItem[] | undefined, name?: string) => regions?.find(({ text }) => !!name && text === name)

/** Province, city and district of a place, as forms hold them; nothing when one of them has no entry. */
export function regionOf(regions: DictItem[], { province, city, county, district }: AddressParts) {
  const inProvince = named(regions, province)
  const inCity = named(inProvince?.children, city)
  const area = named(inCity?.children, county || district)
  return inProvince && inCity && area && [inProvince, inCity, area].map(({ value }) => value).join(',')
}
