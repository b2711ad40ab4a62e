const surnames = '王李张刘陈杨黄赵吴周徐孙马朱胡郭何林高罗'
const givenNames = [
  '晓琳',
  '建军',
  '雨桐',
  '国强',
  '思远',
  '美玲',
  '子涵',
  '丽娟',
  '志明',
  '欣怡',
  '文静',
  '海涛',
  '佳慧',
]

/** For people who have no story of their own: another one for each number. */
export const someName = (at: number) =>
  surnames[(at * 7) % surnames.length]! + givenNames[(at * 5) % givenNames.length]!
