const places = ['one', 'two', 'three']
const tints = ['#fff2d6', '#eceff5', '#fbe6d8']

/** The mark in the corner of a picture, for the first three places only. */
export function placeMark(rank: unknown) {
  const place = places[Number(rank) - 1]
  return place ? `/static/images/pages_boss/hot_top_${place}.png` : ''
}

/** Gold, silver and bronze behind the first three rows. */
export function placeTint(place: number) {
  const tint = tints[place - 1]
  return tint && { background: `linear-gradient(100deg, ${tint}, #fff 70%)` }
}
