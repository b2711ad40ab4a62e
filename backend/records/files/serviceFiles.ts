/*
 * Takes uploads that need no ticket: the signature and the session in the headers decide instead.
 * `admit` runs first and reserves room for the announced size, then `keep` places and records the
 * file and answers with its full address.
 */
import type { Context } from 'hono'
import type { ApiResponse } from '../../../contract/envelope'
import { wronglySigned } from '../../../contract/envelope'
import { hostOf, takeFile } from '../../core/app'
import { callerOf } from '../../core/caller'
import { checkRate } from '../../core/endpoint'
import { refuse, signInFirst } from '../../core/refuse'
import { isSigned } from '../../core/signature'
import { expectFile, newPlace, noteFile, placeReceived } from './files'

const senderOf = (c: Context) => callerOf(c.req.header('X-Access-Token') ?? '') ?? signInFirst()

/** Files that belong to no record come to the server itself, as the field "file" of a form; it answers with the address. */
takeFile('/api/customer/service/uploadFiles', {
  admit(_fields, c, announced) {
    const header = (name: string) => c.req.header(name)
    if (!isSigned(header, {})) refuse(wronglySigned, 500)
    const { id, bannedUntil } = senderOf(c)
    // A banned user gets the same answer as somebody without a session.
    if (bannedUntil) return signInFirst()
    checkRate('uploadFiles', 60, id)
    return expectFile(id, announced)
  },
  keep({ name, size, ...file }, c) {
    const fileSrc = newPlace(name, 'upload', 'service')
    // The row has to exist before the file is placed: `makeThumbnail` looks up the owner there and
    // draws nothing without one.
    noteFile(senderOf(c).id, { file_src: fileSrc, file_name: name.slice(0, 255), size })
    placeReceived(file, fileSrc)
    const result = `${hostOf(c)}/files/${fileSrc}`
    return c.json({ success: true, code: 200, message: '上传成功', result } satisfies ApiResponse<string>)
  },
  refused: ({ code, message, status }, c) =>
    c.json({ success: false, code, message, result: null } satisfies ApiResponse<null>, status),
})
