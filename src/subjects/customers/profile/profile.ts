import type { Customer } from '@contract/customers/customers'

const genders = ['女', '男']
const given = (texts: (string | undefined)[]) => texts.filter((text): text is string => !!text)

/** Who the customer is, in a few words. */
export const personOf = ({ gender, age, birthday, marriage, do_you_have_children: children }: Partial<Customer>) =>
  given([(`${gender ?? ''}` && genders[Number(gender)]) || '未知', age, birthday, marriage, children])

export const areaOf = ({ province, city, district }: Partial<Customer>) =>
  given([province, city, district]).join('-') || '-'

/** Nobody without a score is thought ill of. */
export const healthScore = (score: unknown) => (`${score ?? ''}` ? Number(score) || 0 : 100)

export type Risk = 'black' | 'gray' | 'normal'
export const riskOf = ({ risk_level: level }: Partial<Customer>): Risk =>
  level === 'black' || level === 'gray' ? level : 'normal'

/** Names joined by ",". */
export const tagsOf = ({ customer_tags: tags }: Partial<Customer>) => (tags ?? '').split(',').filter(Boolean)
