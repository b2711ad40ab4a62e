/*
 * Works out where a parcel is from its delivery time and address alone; no carrier is asked. A
 * fixed timetable of stations feeds both the list of traces and a drawn map. The traces endpoint
 * looks the order up for the caller and issues a ticket for its map, and the map route knows
 * nothing but that ticket, which stands for the parcel.
 */
import type { LogisticsTrace } from '../../../contract/goods/mallOrders'
import { app } from '../../core/app'
import { after, now, type Duration } from '../../core/clock'
import { checkRate, endpoint, refuse } from '../../core/endpoint'
import { addressOf } from '../../core/rates'
import { text } from '../../core/read'
import { tickets } from '../../core/tickets'
import { orders, type Order } from './orders'

/** The carriers of the shop's parcels, and the service that knows where those are. */
const carriers: Record<string, string> = {
  顺丰速运: 'SF',
  中通快递: 'ZTO',
  圆通速递: 'YTO',
  韵达速递: 'YD',
  邮政快递包裹: 'YZPY',
  京东物流: 'JD',
}
export const codeOf = (name: string) => carriers[name] ?? ''

type Parcel = Pick<
  Order,
  'delivery_time' | 'delivery_method' | 'receiving_province' | 'receiving_market' | 'receiving_area'
>

/**
 * The times count from the delivery and must stay in rising order: `mapOf` takes the number of
 * stations passed as a position in this list. The province loses its suffix, so 浙江省 gives 浙江转运中心.
 */
const stations = ({
  delivery_method,
  receiving_province,
  receiving_market,
  receiving_area,
}: Parcel): [Duration, place: string, what: string][] => [
  ['0m', '杭州', `${delivery_method}已收取快件`],
  ['5h', '杭州转运中心', '快件已发往下一站'],
  ['19h', `${receiving_province.replace(/省|市|自治区$/, '')}转运中心`, '快件已到达'],
  ['26h', receiving_market, `快件已到达${receiving_area}营业点`],
  ['30h', receiving_area, '快递员正在派送，请保持电话畅通'],
  ['52h', '收货地址', '快件已签收'],
]

/**
 * Thirty hours after delivery this gives five of the six stations, since the one due at 30h counts
 * from that very second. `delivery_time` must be set, which the query for the traces sees to.
 */
const passed = (parcel: Parcel) =>
  stations(parcel)
    .map(([way, place, what]) => ({ time: after(way, parcel.delivery_time!), place, what }))
    .filter(({ time }) => time <= now())

const maps = tickets<Parcel>('1h')

/**
 * Station names contain parts of the address, so signs with a meaning in markup become character
 * references: `<` turns into `&#60;`.
 */
const escaped = (words: string) => words.replace(/[<>&"]/g, (sign) => `&#${sign.charCodeAt(0)};`)

/** The way as a page of its own, which runs no script. */
function mapOf(parcel: Parcel) {
  const way = stations(parcel)
  // The position of the last station passed. With none passed it is -1, which leaves the orange
  // line empty and all stops grey.
  const reached = passed(parcel).length - 1
  // Stops climb to the right in a zigzag, odd ones 40 lower: the first lies at 40,210, the second
  // at 98,224 and the sixth at 330,120, all within the 375 by 300 view box. More stations would
  // need smaller steps.
  const at = (place: number) => [40 + place * 58, 210 - place * 26 + (place % 2) * 40] as const
  const line = (to: number) =>
    way
      .slice(0, to + 1)
      .map((_, place) => at(place).join())
      .join(' ')
  // Labels go below odd stops and above even ones, which keeps neighbouring names apart.
  const stops = way.map(([, name], place) => {
    const [x, y] = at(place)
    const colour = place <= reached ? '#ff6800' : '#b9c4cf'
    return `<circle cx="${x}" cy="${y}" r="${place === reached ? 9 : 6}" fill="${colour}"/>
      <text x="${x}" y="${y + (place % 2 ? 28 : -18)}" text-anchor="middle">${escaped(name)}</text>`
  })
  return `<!doctype html><html lang="zh-CN"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
    <title>物流路线</title><style>html,body{margin:0;height:100%;background:#e8f0ea}svg{width:100%;height:100%}text{font:12px system-ui;fill:#444}</style>
    <svg viewBox="0 0 375 300" role="img" aria-label="物流路线">
      <path d="M-10 250q90-50 190-10t210-30v110h-400z" fill="#d5e6f3"/><path d="M0 90q120 30 190-20t190 10" fill="none" stroke="#fff" stroke-width="10"/>
      <polyline points="${line(way.length)}" fill="none" stroke="#b9c4cf" stroke-width="3" stroke-dasharray="5 5"/>
      <polyline points="${line(reached)}" fill="none" stroke="#ff6800" stroke-width="4"/>${stops.join('')}</svg></html>`
}

app.get('/exports/parcels/:ticket', (c) => {
  checkRate('parcels', 60, undefined, addressOf(c.env.incoming))
  const parcel = maps.find(c.req.param('ticket'))
  if (!parcel) return c.text('Not found', 404)
  // The page needs its inline style and nothing else, so everything else is shut out; only pages
  // of the same origin may frame it.
  const policy = "default-src 'none'; style-src 'unsafe-inline'; frame-ancestors 'self'"
  return c.html(mapOf(parcel), 200, { 'Content-Security-Policy': policy, 'Cache-Control': 'private, no-store' })
})

endpoint('POST /php/logistics/traces', { for: 'user', most: 60 }, (caller, sent) => {
  // Parcels not yet sent are left out here, because the timetable can't be reckoned without a
  // delivery time.
  const [parcel] = orders
    .of(caller)
    .all('SELECT * FROM mine WHERE waybill_no = ? AND delivery_time IS NOT NULL', text(sent.logistics_no))
  // The code sent must fit the carrier of the order. A wrong code and an unknown number get the
  // same answer.
  if (!parcel || codeOf(parcel.delivery_method) !== text(sent.logistics_code))
    return refuse('暂时没有这个包裹的物流信息。')
  const Traces = passed(parcel).map(({ time, place, what }): LogisticsTrace => ({
    AcceptTime: time,
    AcceptStation: `【${place}】${what}`,
  }))
  // `passed` runs from the oldest to the newest, and the answer lists the newest first. Each
  // request issues a ticket of its own.
  return { Traces: Traces.reverse(), RouteMapUrl: `/exports/parcels/${maps.issue(parcel)}` }
})
