const names = [
  '新增企业微信客户数',
  '个人隐私象限传达客户数',
  '创始人信息传达客户数',
  '企业价值传达客户数',
  '下载TarvoAPP客户数',
  '完成投票客户数',
  '完成零元购客户数',
  '完成健康问卷客户数',
  '完成小额交易客户数',
]

/** Indicators that are newer than the app get the first picture. */
export const pictureOf = (indicator: string) =>
  `/static/images/pages_mine/minimumSubsidy/label_0${Math.max(0, names.indexOf(indicator)) + 1}.png`

/** Contacts bring more or less, by the way they were found. */
export const amountOf = (indicator: string, amount: unknown) => (indicator === names[0] ? '0.5-5' : `${amount || 0}`)
