import sharp from 'sharp'

/** Photos have an end. A drawing of a few letters can keep a machine busy for hours. */
sharp.block({ operation: ['VipsForeignLoadSvg'] })

/** More than any phone takes. What claims to have more is made to keep its reader busy. */
const mostPixels = 210_000_000
/** Some photos lie in memory as a whole, with up to 20 bytes for each pixel, though their file has a few thousand. */
const mostPixelsAtOnce = 25_000_000

/** What somebody has sent, unless it would take all memory of the machine. */
export async function openPhoto(file: string) {
  const photo = sharp(file, { limitInputPixels: mostPixels })
  const { format, isProgressive, width, height } = await photo.metadata()
  const comesInLines = !isProgressive && ['jpeg', 'png'].includes(format)
  if (!comesInLines && width * height > mostPixelsAtOnce) throw new Error('This photo needs too much memory.')
  return photo
}
