import { contactCents, indicatorNames } from '@contract/partners/subsidy'

const names = Object.values(indicatorNames)

/** Indicators that are newer than the app get the first picture. */
export const pictureOf = (indicator: string) =>
  `/static/images/pages_mine/minimumSubsidy/label_0${Math.max(0, names.indexOf(indicator)) + 1}.png`

/** Contacts bring more or less, by the way they were found. */
export const amountOf = (indicator: string, amount: unknown) =>
  indicator === indicatorNames.wechat ? `${contactCents.scanned / 100}-${contactCents.invited / 100}` : `${amount || 0}`
