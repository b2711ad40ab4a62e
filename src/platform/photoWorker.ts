/// <reference lib="webworker" />

/** What to draw smaller: until its shorter side has so many points. */
export interface PhotoWish {
  photo: Blob
  shorterSide: number
  /** Also one that is small enough, for another kind. */
  always: boolean
}

/** Two points side by side, held sideways: one above the other to whoever looks at them. */
const sideways =
  'data:image/jpeg;base64,/9j/4QAiRXhpZgAATU0AKgAAAAgAAQESAAMAAAABAAYAAAAAAAD/2wBDAP//////////////////////////////////////////////////////////////////////////////////////wAALCAABAAIBAREA/8QAFAABAAAAAAAAAAAAAAAAAAAAA//EABQQAQAAAAAAAAAAAAAAAAAAAAD/2gAIAQEAAD8AR//Z'
const imageOf = async (address: string) => createImageBitmap(await (await fetch(address)).blob())
/** Some browsers forget here which way the phone was held. */
const turnsPhotos = imageOf(sideways).then(({ width }) => width === 1)

async function draw({ photo, shorterSide, always }: PhotoWish) {
  if (!(await turnsPhotos)) return undefined
  const image = await createImageBitmap(photo)
  const scale = Math.min(1, shorterSide / Math.min(image.width, image.height))
  if (scale === 1 && !always) return null
  const canvas = new OffscreenCanvas(Math.round(image.width * scale), Math.round(image.height * scale))
  canvas.getContext('2d')!.drawImage(image, 0, 0, canvas.width, canvas.height)
  image.close()
  return canvas.convertToBlob({ type: 'image/jpeg', quality: 0.85 })
}

onmessage = ({ data }: MessageEvent<PhotoWish>) => void draw(data).then(postMessage, () => postMessage(undefined))
