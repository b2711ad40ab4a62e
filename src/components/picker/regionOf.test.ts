/*
 * Checks that a place's names become the comma-joined values of province, city and district,
 * whether the district arrives as `county` or `district`, and that one unmatched level leaves the
 * whole result undefined.
 */
import { expect, it } from 'vitest'
import type { DictItem } from '@contract/system'
import { regionOf } from './regionOf'

const entry = (value: string, text: string, children?: DictItem[]) => ({ value, text, children }) as DictItem
const regions = [entry('41', '河南省', [entry('4101', '郑州市', [entry('410105', '金水区')])])]

it.each([
  ['by the geocoder', { province: '河南省', city: '郑州市', county: '金水区' }, '41,4101,410105'],
  ['by the phone itself', { province: '河南省', city: '郑州市', district: '金水区' }, '41,4101,410105'],
  ['with a district that nobody lists', { province: '河南省', city: '郑州市', county: '航空港区' }, undefined],
  ['without a city', { province: '河南省', county: '金水区' }, undefined],
])('finds a place that was named %s', (_, place, region) => {
  expect(regionOf(regions, place)).toBe(region)
})
