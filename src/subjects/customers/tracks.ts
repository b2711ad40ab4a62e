/*
 * Turns a browsing entry into two short texts, what was seen and when.
 */
import type { BrowseLogEntry } from '@contract/customers/activity'

export const trackText = ({ page, content }: Partial<BrowseLogEntry>) => (page ? `浏览 ${page}` : content || '-')

/** "2分5秒"; nothing for no time at all. */
function stayText(second: unknown) {
  // What isn't a number counts as 0 and leaves no stay.
  const seconds = Number(second) || 0
  if (seconds < 60) return seconds ? `${seconds}秒` : ''
  return `${Math.floor(seconds / 60)}分${seconds % 60}秒`
}

/**
 * Cuts "2026-05-01 07:30:00" to "05-01 07:30"; empty parts go before joining, so no separator
 * stands alone.
 */
export const trackTime = ({ create_time, second }: Partial<BrowseLogEntry>) =>
  [create_time?.slice(5, 16), stayText(second) && `停留${stayText(second)}`].filter(Boolean).join(' · ')
