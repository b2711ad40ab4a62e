import { writeFile } from 'node:fs/promises'
import { openPhoto } from './openPhoto'

/** Fills a tile or a face on the sharpest screens. */
const smallest = { width: 400, height: 300 }

/** Makes the small copy of a photo. While it isn't there, and where it can't be made, its place is an empty file. */
export async function thumbnail(photo: string, copy: string) {
  await writeFile(copy, '')
  const small = await (
    await openPhoto(photo)
  )
    .autoOrient()
    .resize({ ...smallest, fit: 'outside', withoutEnlargement: true })
    .webp({ quality: 75 })
    .toBuffer()
  // A full disk would leave a part of it.
  await writeFile(copy, small).catch(() => writeFile(copy, ''))
}
