/*
 * Runs pasted addresses in several layouts through parseAddress, with Vant's list of regions, and
 * compares the parts found.
 */
import { useCascaderAreaData } from '@vant/area-data'
import { expect, test } from 'vitest'
import type { DictItem } from '../../../contract/system'
import { parseAddress } from './parseAddress'

const regions = useCascaderAreaData() as unknown as DictItem[]
const hangzhou = { province: '浙江省', city: '杭州市', area: '西湖区' }

// The layouts differ in order, separators, labels and shortened region names. Each expectation is
// complete: a part that is found but not listed fails the case.
test.each([
  [
    '张丽，13920260001，浙江省杭州市西湖区文三路88号',
    { name: '张丽', mobile: '13920260001', ...hangzhou, detail: '文三路88号' },
  ],
  [
    '浙江杭州西湖区文三路88号 139-2026-0001 张丽',
    { name: '张丽', mobile: '13920260001', ...hangzhou, detail: '文三路88号' },
  ],
  [
    '收件人:王芳\n手机号码:13920260002\n所在地区:北京市朝阳区建国路1号',
    { name: '王芳', mobile: '13920260002', province: '北京市', city: '北京市', area: '朝阳区', detail: '建国路1号' },
  ],
  ['杭州市西湖区文三路88号', { ...hangzhou, detail: '文三路88号' }],
  ['13920260001', { mobile: '13920260001' }],
  ['', {}],
])('"%s"', (pasted, told) => {
  expect(parseAddress(pasted, regions)).toEqual(told)
})
