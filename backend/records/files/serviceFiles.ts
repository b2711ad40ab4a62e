import type { ApiResponse } from '../../../contract/envelope'
import { hostOf, takeFile } from '../../core/app'
import { callerOf } from '../../core/caller'
import { checkRate } from '../../core/endpoint'
import { refuse, signInFirst } from '../../core/refuse'
import { isSigned } from '../../core/signature'
import { moveToPlace, newPlace } from './files'

/** Files that belong to no record come to the server itself, as the field "file" of a form; it answers with the address. */
takeFile('/api/customer/service/uploadFiles', {
  admit(_fields, c) {
    const header = (name: string) => c.req.header(name)
    if (!isSigned(header, {})) refuse('非法操作，签名效验失败！', 500)
    const caller = callerOf(header('X-Access-Token') ?? '')
    if (!caller || caller.bannedUntil) return signInFirst()
    checkRate('uploadFiles', 60, caller.id)
  },
  keep({ path, name }, c) {
    const fileSrc = newPlace(name, 'upload', 'service')
    moveToPlace(path, fileSrc)
    const result = `${hostOf(c)}/files/${fileSrc}`
    return c.json({ success: true, code: 200, message: '上传成功', result } satisfies ApiResponse<string>)
  },
  refused: ({ code, message, status }, c) =>
    c.json({ success: false, code, message, result: null } satisfies ApiResponse<null>, status),
})
