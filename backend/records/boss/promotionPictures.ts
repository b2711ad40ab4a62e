import { existsSync, mkdirSync } from 'node:fs'
import { dirname, join } from 'node:path'
import type { DrainageMaterial } from '../../../contract/boss/membership'
import { dist } from '../../core/builtApp'
import type { Caller } from '../../core/caller'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { text, whole } from '../../core/read'
import { schema } from '../../core/schema'
import { placeOf } from '../files/fileHost'
import { newPlace, storedAt } from '../files/files'
import { table } from '../forms/tables'

/** Ready pictures on which a partner's own QR code is drawn, to pass on to customers. */
schema('promotionPictures', [
  `CREATE TABLE promotion_pictures (
    id TEXT PRIMARY KEY,
    name TEXT NOT NULL,
    grade TEXT NOT NULL DEFAULT '0',
    imgUrl TEXT NOT NULL
  ) STRICT`,
])

table('YLSCK', { table: 'promotion_pictures', columns: ['name', 'grade', 'imgUrl'], owner: () => ({}), open: true })

/** A picture's file, whether it came with the app or was uploaded. */
function fileOf(address: string) {
  const path = /(?:^|\/)(upFiles\/.+)$/.exec(address)?.[1]
  if (path) return placeOf(path)
  return /^\/static\/[\w./-]+$/.test(address) && !address.includes('..') ? join(dist, address) : ''
}

function wanted({ id, staffId }: Caller, meId: string) {
  const picture = db.one<DrainageMaterial>('SELECT * FROM promotion_pictures WHERE id = ?', meId) ?? refuse('该素材已下架。')
  const { work_level } = db.one<{ work_level: number }>('SELECT work_level FROM staff WHERE id = ?', staffId)!
  if (whole(picture.grade) > work_level) refuse(`该素材仅限${picture.grade}级及以上用户可查看！`)
  const code = db.one<{ code: string }>('SELECT personal_wechat_qr_code AS code FROM stores WHERE user_id = ?', id)?.code
  return { picture: fileOf(picture.imgUrl), code: code ? fileOf(code) : refuse('请先上传个人微信二维码！') }
}

/** Where the code lies on a picture, in parts of its width and height. */
const spot = { side: 0.3, middle: 0.5, top: 0.62 }

async function draw({ picture, code }: { picture: string; code: string }) {
  if (!existsSync(picture) || !existsSync(code)) refuse('图片生成失败，请重新上传二维码后再试。')
  const { default: sharp } = await import('sharp')
  const base = sharp(picture)
  const { width = 0, height = 0 } = await base.metadata()
  const side = Math.round(width * spot.side)
  const input = await sharp(code).resize(side, side, { fit: 'contain', background: '#fff' }).toBuffer()
  const place = newPlace('poster.png', 'upload', 'promotion')
  mkdirSync(dirname(storedAt(place)), { recursive: true })
  const left = Math.round(width * spot.middle - side / 2)
  await base.composite([{ input, left, top: Math.round(height * spot.top) }]).png().toFile(storedAt(place))
  return `/files/${place}`
}

endpoint(
  'POST /boss/member/drainageMaterialImageGeneration',
  { for: 'user', most: 20, prepare: (caller, sent) => draw(wanted(caller, text(sent.meId))) },
  (_caller, _sent, _phone, address) => address,
)
