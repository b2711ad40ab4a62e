/** Where the pictures and clips lie that the stories show, and the ids by which stories and tests find their records. */

export const goodsPicture = (name: string) => `/static/images/goods/${name}.png`
export const photo = (name: string) => `/files/upFiles/static/images/samples/${name}.png-original.jpg`
export const clip = (at: number) => `/files/upFiles/static/images/samples/clips/clip${at}.mp4`

/** Each story counts its records in a series of its own, from 1. */
export const idsOf = (series: number) => (at: number) => `17800000000000${series}${`${at}`.padStart(4, '0')}`

/** Chance that is the same in every database, from 0 up to 1. */
export function chances(first: number) {
  let last = first
  return () => (last = (last * 16_807) % 2_147_483_647) / 2_147_483_647
}
