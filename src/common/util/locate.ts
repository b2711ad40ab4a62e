import { getPosition, type Place, type Position } from '@/platform/position'
import { $config } from '../config'
import { $cache } from './MinCache'

declare module '@/common/util/MinCache' {
  interface CachedValues {
    /** The address of where the phone has just been. */
    cache_location: string
  }
}

interface KnownArea {
  longitude: [from: number, to: number]
  latitude: [from: number, to: number]
  address: string
}

/** The parts of an address. The geocoder calls a district "county". */
export type AddressParts = Place & { county?: string }

interface Named {
  result?: { formatted_address: string; addressComponent?: AddressParts }
}

const within = (value: number, [from, to]: readonly [number, number]) => value >= from && value <= to

const knownArea = ({ longitude, latitude }: Position) =>
  (JSON.parse($config.knownAreas) as KnownArea[]).find(
    (area) => within(longitude, area.longitude) && within(latitude, area.latitude),
  )?.address ?? ''

const longestWait = 10_000

async function geocode(position: Position) {
  const request = new AbortController()
  setTimeout(() => request.abort(), longestWait)
  // The service wants single quotes.
  const postStr = `{'lon':${position.longitude},'lat':${position.latitude},'ver':4.0}`
  const query = new URLSearchParams({ postStr, type: 'geocode', tk: $config.geocoderKey })
  const answer = await fetch(`${$config.geocoderUrl}?${query}`, { signal: request.signal }).catch(() => undefined)
  return ((await answer?.json().catch(() => undefined)) as Named | undefined)?.result
}

/** The parts of the address where the phone is; nothing when it can't be found, or nobody can name the place. */
export async function getCurrentAddress(): Promise<AddressParts | undefined> {
  const position = await getPosition().catch(() => undefined)
  return position && (position.address ?? (await geocode(position))?.addressComponent)
}

async function nameOf(position: Position) {
  const result = await geocode(position)
  if (!result) return ''
  const { formatted_address: address, addressComponent: { province = '' } = {} } = result
  return address.includes(province) ? address : province + address
}

/**
 * The address of where the phone is; empty when nobody can name the place. Rejects as `getPosition` does. For a few
 * seconds it answers what it has just found.
 */
export async function locate() {
  const known = $cache.get('cache_location')
  if (known) return known
  const position = await getPosition()
  const { province = '', city = '', district = '', street = '', streetNum = '', poiName = '' } = position.address ?? {}
  const told = [province, city, district, street, streetNum, poiName].join('')
  const address = told || (await nameOf(position)) || knownArea(position)
  if (address) $cache.set('cache_location', address, 5)
  return address
}

/** The district with its street. A district alone says too little, so there it is the whole address. */
export function streetOf(address: string) {
  const [, area = ''] = /^.*?市(.*)$/.exec(address) ?? []
  return /^.{2,}?[区县旗市]./.test(area) ? area : address
}

/** The city of an address; places under no province are named as a whole. */
export function cityOf(address: string) {
  const [, afterProvince] = address.split('省')
  return afterProvince === undefined ? address : `${afterProvince.split('市')[0]}市`
}
