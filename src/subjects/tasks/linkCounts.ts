import type { SharedLink } from '@contract/tasks/steps'

/** What is counted of a link that has been spread. */
export const countNames = { browse: '浏览数', like_count: '点赞数', transmit: '转发数' } as const

/** The sum of each count over all links; a count that one of them lacks is left out. */
export const totalsOf = (links: SharedLink[]) =>
  Object.entries(countNames)
    .map(([count, name]) => ({
      name,
      total: links.reduce((sum, link) => sum + Number(link[count as keyof typeof countNames]), 0),
    }))
    .filter(({ total }) => !Number.isNaN(total))
