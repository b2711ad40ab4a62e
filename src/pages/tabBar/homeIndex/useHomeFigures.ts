import { ref } from 'vue'
import { asForm } from '@/common/service/http'
import { formatNowDate } from '@/common/util/dateText'
import { $http } from '@/services'
import type { HomeRankings } from '@contract/goods/shop'
import { dataOf, zeroBuyRow, type Period } from './figures'
import { useSection } from './useSection'

/** The platform's own figures: the same for everybody, guests included. */
export function useHomeFigures() {
  const period = ref<Period>('today')

  const summary = (date_type: Period) =>
    useSection(async () => dataOf(await $http.post('/qelapi/statistics/customerSummary', { date_type }, asForm)))
  const customers = { today: summary('today'), all: summary('all') }

  const redPackets = useSection(async () =>
    dataOf(await $http.post('/qelapi/statistics/redPacketSummaryV2', {}, asForm)),
  )

  const zeroBuy = useSection(async () => {
    const data = dataOf(await $http.post('/qelapi/statistics/zeroGoodsRank', { limit: 3, page: 1 }, asForm))
    return data && (data.list ?? []).slice(0, 3).map(zeroBuyRow)
  })

  const rankings = useSection(async (): Promise<HomeRankings | undefined> => {
    const answer = await $http.get('/wxdistribution/homePage/hotGoodsAndBrands')
    return answer.success ? (answer.result ?? {}) : undefined
  })

  /** Whoever comes back the next morning must not read the last day's figures as today's. */
  let day = formatNowDate()
  function forgetYesterday() {
    const today = formatNowDate()
    if (today !== day) customers.today.shown = redPackets.shown = undefined
    day = today
  }

  /** Figures of the other period stay as they are until somebody looks at them again. */
  function choosePeriod(chosen: Period) {
    forgetYesterday()
    period.value = chosen
    if (!customers[chosen].shown) void customers[chosen].load()
  }

  function renew() {
    forgetYesterday()
    for (const section of [rankings, customers[period.value], redPackets, zeroBuy]) void section.load()
  }

  return { period, choosePeriod, customers, redPackets, zeroBuy, rankings, renew }
}
