import long from './long.jpg'
import sound from './sound.mp3'
import tall from './tall.jpg'
import video from './video.mp4'
import wide from './wide.jpg'

/** Small files of each kind for the demonstrations; the last of them doesn't exist. */
export const sample = {
  wide,
  tall,
  long,
  video,
  sound,
  pdf: '/static/html/说明.pdf',
  missing: '/static/images/missing.jpg',
}
