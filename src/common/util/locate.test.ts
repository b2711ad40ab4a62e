import { expect, it } from 'vitest'
import { cityOf } from './locate'

it.each([
  ['河南省郑州市金水区花园路1号', '郑州市'],
  ['北京市朝阳区', '北京市朝阳区'],
  ['海南省三沙', '三沙市'],
])('%s lies in %s', (address, city) => expect(cityOf(address)).toBe(city))
