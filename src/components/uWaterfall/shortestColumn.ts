/** Where the next item goes: under the lowest column, and while all are equally high under the one with the fewest items. */
export function getShortestColumnIndex(heights: number[], counts: number[]) {
  const level = heights.every((height) => height === heights[0])
  const measure = level ? counts : heights
  return measure.indexOf(Math.min(...measure))
}
