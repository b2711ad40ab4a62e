import type { SharedLink } from '@contract/tasks/steps'
import { numerals } from './details/rows'

/** What is counted of a link that has been spread. */
export const countNames = { browse: '浏览数', like_count: '点赞数', transmit: '转发数' } as const

/** All links of a work bear its title: by their numbers they are told apart. */
export const named = (links: SharedLink[]) =>
  links.map((link, at) => ({
    ...link,
    name: `${links.length > 1 ? `第${numerals[at]}条：` : ''}${link.title || link.src}`,
  }))

/** The sum of each count over all links; a count that one of them lacks is left out. */
export const totalsOf = (links: SharedLink[]) =>
  Object.entries(countNames)
    .map(([count, name]) => ({
      name,
      total: links.reduce((sum, link) => sum + Number(link[count as keyof typeof countNames]), 0),
    }))
    .filter(({ total }) => !Number.isNaN(total))
