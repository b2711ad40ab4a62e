import { twoDigits } from '@/common/util/moment'

/** Seconds as "02:05"; minutes count on past the hour. */
export const playTime = (seconds: number) => `${twoDigits(seconds / 60)}:${twoDigits(seconds % 60)}`
