/*
 * Joins the filters of a sales breakdown to a paged list. Half-month and platform start from the
 * route's query, and a change of either loads the list again. The search text is not watched: it
 * counts from the next load that the caller starts.
 */
import { computed, ref, watch } from 'vue'
import { usePagedList } from '@/common/use/usePagedList'
import { halfMonths } from '@/common/util/dateText'
import { $Route } from '@/services'
import { usePlatforms } from '@/subjects/distribution/platforms'
import type { ApiResponse, PageRequest, PageResult } from '@contract/envelope'

interface Question extends PageRequest {
  search: string
  startDate: string
  endDate: string
  platform: string
}

/** The sales of a half-month on a platform, row by row. It begins with the one that the hub was on. */
export function useBreakdown<Row>(
  ask: (question: Question) => Promise<ApiResponse<PageResult<Row>>>,
  id: (row: Row) => unknown,
) {
  const { dateType = 0, platformIndex = 0 } = $Route<'singleton'>().query
  const periods = halfMonths()
  // Query values are text; one that is no number becomes 0, the first place.
  const place = ref(Number(dateType) || 0)
  const { platforms, platform, onPlatform, onChange } = usePlatforms(Number(platformIndex) || 0)
  const text = ref('')

  const list = usePagedList<Row>(
    (page) =>
      onPlatform(() => {
        // The filters are read as a page is asked for, and a place outside the list falls back to
        // the first half-month.
        const { start: startDate, end: endDate } = periods[place.value] ?? periods[0]!
        return ask({ ...page, search: text.value.trim(), startDate, endDate, platform: platform.value })
      }),
    { id },
  )
  watch(place, () => void list.load())
  onChange(list.load)
  // The watcher runs on changes only, so the first load is started here.
  void list.load()

  return {
    text,
    list,
    platforms,
    platform,
    place,
    periods,
    isCurrent: computed(() => place.value === 0),
  }
}
