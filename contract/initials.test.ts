import { expect, it } from 'vitest'
import { groupByInitial, initialOf } from './initials'

it('finds the letter of Chinese, Latin and other names', () => {
  const letters = (names: string) => names.split(' ').map(initialOf).join('')
  expect(letters('安然 白雪 陈一帆 丁宁 鄂尔 冯远 高原 何平 贾静 孔明 林晓 马超 倪妮')).toBe('ABCDEFGHJKLMN')
  expect(letters('欧阳锋 潘安 钱多 任我行 孙悦 唐僧 王五 许宁 尹志 周成')).toBe('OPQRSTWXYZ')
  expect(letters('曾国 单田芳 仇英 翟天 查理 解缙 贺龙')).toBe('ZSQZZXH')
  expect(letters('bob Émile Ａnna 138店 😀笑 ')).toBe('BEA###')
})

it('lists people by their names within a letter', () => {
  const people = ['张三', '安安', 'Zoe', '138', '赵六', '阿宝'].map((name) => ({ name }))
  const groups = groupByInitial(people, (person) => person.name)
  const names = Object.entries(groups).map(([letter, group]) => [letter, ...group.map((person) => person.name)])
  expect(names.sort()).toEqual([
    ['#', '138'],
    ['A', '阿宝', '安安'],
    ['Z', '张三', '赵六', 'Zoe'],
  ])
})
