import { playTime } from '@/components/xAudioPlay/playTime'

/** Seconds as "01:05", and from an hour on as "1:02:05". */
export function timeText(seconds: number) {
  const hours = Math.floor(seconds / 3600)
  return `${hours ? `${hours}:` : ''}${playTime(seconds % 3600)}`
}
