/*
 * Checks how the city and the street are cut out of a Chinese address, by text alone, without
 * position or geocoder.
 */
import { expect, it } from 'vitest'
import { cityOf, streetOf } from './locate'

it.each([
  ['河南省郑州市金水区花园路1号', '郑州市'],
  ['北京市朝阳区', '北京市朝阳区'],
  ['海南省三沙', '三沙市'],
])('%s lies in %s', (address, city) => expect(cityOf(address)).toBe(city))

// In the second row the first 市 ends the city and leaves 市中区; nothing follows its 区, so the whole
// address stays.
it.each([
  ['浙江省杭州市西湖区文三路88号', '西湖区文三路88号'],
  ['山东省济南市市中区', '山东省济南市市中区'],
  ['浙江省杭州市西湖区', '浙江省杭州市西湖区'],
])('of %s a form keeps %s', (address, street) => expect(streetOf(address)).toBe(street))
