/*
 * Draws a user's QR code onto a ready picture and answers with the address of the result. The
 * rights and files are checked first, then an earlier drawing is reused if there is one, and
 * otherwise a new one is made outside the main flow. All of this happens in the prepare step, so
 * the handler just passes the address on.
 */
import { existsSync, mkdirSync, renameSync, statSync } from 'node:fs'
import { dirname, join } from 'node:path'
import type { DrainageMaterial } from '../../../contract/boss/membership'
import { beside } from '../../core/beside'
import { dist } from '../../core/builtApp'
import type { Caller } from '../../core/caller'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { text, whole } from '../../core/read'
import { schema } from '../../core/schema'
import { hashOf } from '../../core/secrets'
import { placeOf } from '../files/fileHost'
import { storedAt } from '../files/files'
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
  // Uploaded files are found by the part from upFiles on, whatever stands before it. Other
  // addresses must lie below /static/ and may not climb out of it with two dots. What fits neither
  // leads to no file, and draw refuses it.
  const path = /(?:^|\/)(upFiles\/.+)$/.exec(address)?.[1]
  if (path) return placeOf(path)
  return /^\/static\/[\w./-]+$/.test(address) && !address.includes('..') ? join(dist, address) : ''
}

function wanted({ id, staffId }: Caller, meId: string) {
  const picture =
    db.one<DrainageMaterial>('SELECT * FROM promotion_pictures WHERE id = ?', meId) ?? refuse('该素材已下架。')
  const { work_level } = db.one<{ work_level: number }>('SELECT work_level FROM staff WHERE id = ?', staffId)!
  // An equal level is enough: grade 2 is refused at level 1 and given at level 2.
  if (whole(picture.grade) > work_level) refuse(`该素材仅限${picture.grade}级及以上用户可查看！`)
  // A missing store and a store without a code end in the same refusal below.
  const code = db.one<{ code: string }>(
    'SELECT personal_wechat_qr_code AS code FROM stores WHERE user_id = ?',
    id,
  )?.code
  return {
    user: id,
    picture: fileOf(picture.imgUrl),
    code: code ? fileOf(code) : refuse('请先上传企业微信二维码！还不是合伙人的，可以上传个人微信二维码。'),
  }
}

/** The same picture and card always lie in one place, so that looking again leaves no further file. */
async function draw({ user, picture, code }: ReturnType<typeof wanted>, anew: boolean) {
  if (!existsSync(picture) || !existsSync(code)) refuse('图片生成失败，请重新上传二维码后再试。')
  // The time of the picture's last change is part of the name, so a picture replaced in the same
  // place is drawn anew. The code counts by its path alone.
  const place = `upFiles/upload/promotion/${hashOf(`${picture} ${statSync(picture).mtimeMs} ${code}`)}.png`
  const file = storedAt(place)
  if (existsSync(file) && !anew) return `/files/${place}`
  // Drawn under a name of its own and renamed when complete. Nobody is sent a half-drawn picture,
  // two requests don't write into the same file, and a failed drawing leaves nothing that would be
  // reused.
  const unfinished = `${file}.${newId()}`
  mkdirSync(dirname(file), { recursive: true })
  await beside(user, 'drawPromotion', picture, code, unfinished)
  renameSync(unfinished, file)
  return `/files/${place}`
}

endpoint(
  'POST /boss/member/drainageMaterialImageGeneration',
  { for: 'user', most: 20, prepare: (caller, sent) => draw(wanted(caller, text(sent.meId)), sent.type === 'rebuild') },
  (_caller, _sent, _phone, address) => address,
)
