import { rmSync } from 'node:fs'
import type { ApiResponse } from '../../../contract/envelope'
import { takeFile } from '../../core/app'
import { callerOf } from '../../core/caller'
import { receiveFile } from '../../core/receiveFile'
import { Refusal, refuse, signInFirst } from '../../core/refuse'
import { isSigned } from '../../core/signature'
import { largestFile, moveToPlace, newPlace, newTemporary } from './files'

const refusal = ({ code, message }: Refusal): ApiResponse<null> => ({ success: false, code, message, result: null })

/** Files that belong to no record come to the server itself, as the field "file" of a form; it answers with the address. */
takeFile('/customer/service/uploadFiles', async (c) => {
  const header = (name: string) => c.req.header(name)
  const temporary = newTemporary()
  try {
    if (!isSigned(header, {})) refuse('非法操作，签名效验失败！', 500)
    const caller = callerOf(header('X-Access-Token') ?? '')
    if (!caller || caller.bannedUntil) signInFirst()

    const { name } = await receiveFile(c.env.incoming, temporary, largestFile)
    const fileSrc = newPlace(name, 'upload', 'service')
    moveToPlace(temporary, fileSrc)
    const result = new URL(`/files/${fileSrc}`, c.req.url).href
    return c.json({ success: true, code: 200, message: '上传成功', result } satisfies ApiResponse<string>)
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
    // An answer that comes before the whole file has would reach the phone as a broken line.
    c.env.incoming.resume()
    return c.json(refusal(error), error.status)
  } finally {
    rmSync(temporary, { force: true })
  }
})
