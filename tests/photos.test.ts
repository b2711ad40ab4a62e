/*
 * Uploads pictures through the real file chooser and checks what becomes of them, both on screen
 * and in storage. The first test follows the pixel sizes from the photo to the stored file and the
 * tile. The second keeps typing during an upload, to see that redrawing the form does not lose the
 * picture.
 */
import sharp from 'sharp'
import { expect, it } from 'vitest'
import { db } from '../backend/core/database'
import { storedAt } from '../backend/records/files/files'
import { people, top, useApp } from './app'

const app = useApp()

it('a large photo that was held sideways goes up upright and smaller, and its tile gets the small copy', async () => {
  const taken = sharp({ create: { width: 4000, height: 3000, channels: 3, background: '#ff6800' } })
  // Orientation 6 asks for a quarter turn when shown, so the 4000 by 3000 pixels stand for an
  // upright picture of 3000 by 4000.
  const buffer = await taken.withMetadata({ orientation: 6 }).jpeg().toBuffer()
  const { page, errors, close } = await app.phoneOf(people.talent)
  await page.goto('/pages_mine/privacyQuadrant/publishPost')
  // The wait for the chooser starts together with the tap, or the event could pass before anyone
  // listens.
  const [chooser] = await Promise.all([
    page.waitForEvent('filechooser'),
    top(page).getByRole('button', { name: '上传图片' }).tap(),
  ])
  await chooser.setFiles({ name: 'photo.jpg', mimeType: 'image/jpeg', buffer })

  const tile = top(page).getByRole('button', { name: '查看文件' }).locator('img')
  const sizeShown = () => tile.evaluate((image: HTMLImageElement) => [image.naturalWidth, image.naturalHeight])
  // The upright 3000 by 4000 is stored at 1875 by 2500, a factor of 0.625. At a width of 400 the
  // height comes to 533.3, and the tile's copy has 534.
  await expect.poll(sizeShown).toEqual([400, 534])
  // The newest row is the file just uploaded, and its place leads to the stored original.
  const { place } = db.one<{ place: string }>('SELECT file_src AS place FROM files ORDER BY create_time DESC, id DESC')!
  expect(await sharp(storedAt(place)).metadata()).toMatchObject({ width: 1875, height: 2500 })
  expect(errors).toEqual([])
  await close()
})

it('the picture of a new department stays while somebody goes on typing', async () => {
  const { page, errors, close } = await app.phoneOf(people.supervisor)
  await page.goto('/pages_circle/division/createDivision')
  const picture = top(page).getByRole('button', { name: '更换部门头像' })
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), picture.tap()])
  await chooser.setFiles('public/static/images/goods/tea.png')
  await page.getByRole('button', { name: '确定' }).tap()
  let typed = 0
  // Each look types a different name first, so the picture is read from a form that has just been
  // changed.
  const typeAndLook = async () => {
    await top(page).getByLabel('部门名称').fill(`部门${typed++}`)
    return picture.locator('img').first().getAttribute('src')
  }
  // Looking every 20 milliseconds makes typing overlap with the upload. The address contains
  // /files/ once the stored picture is shown.
  await expect.poll(typeAndLook, { interval: 20, timeout: 8000 }).toContain('/files/')
  expect(errors).toEqual([])
  await close()
})
