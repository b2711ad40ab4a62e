const places = ['one', 'two', 'three']

/** The mark in the corner of a picture, for the first three places only. */
export function placeMark(rank: unknown) {
  const place = places[Number(rank) - 1]
  return place ? `/static/images/pages_boss/hot_top_${place}.png` : ''
}
