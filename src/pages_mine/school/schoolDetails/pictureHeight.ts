/** How high the strip of pictures is, in rpx, when the tallest one has so many pixels. */
export const stripHeight = (tallest: number) => (tallest >= 1100 ? 1100 : tallest / 1.8)
