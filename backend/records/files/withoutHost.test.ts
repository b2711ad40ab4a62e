/*
 * Follows the address of one uploaded picture through saving, reading and an upgrade: the host is
 * dropped on the way in, and the reader's own is put before the path on the way out. A table of
 * cases then checks which addresses are accepted at all.
 */
import { expect, test } from 'vitest'
import { db } from '../../core/database'
import { people, signedRequest, startBackend, upgrade } from '../../testing'
import { addressesOf, filesInHtml } from './addresses'
import { withHost, withoutHost } from './withoutHost'

const { merchant } = people
const name = 'GET /customer/service/enter/queryById'

test('a picture belongs to no host: whoever comes by another one sees it, and stored addresses are brought up to date', async () => {
  const first = await startBackend()
  const target = { attributionId: '1', firstPath: '', secondPath: '', tableName: 'file_rwfkb', fileName: 'a.jpg' }
  const { token, result } = await first.call(merchant, 'POST /sys/file/uploadQiNiu', target)
  const form = new FormData()
  Object.entries({ token, key: result.fileSrc }).forEach(([field, value]) => form.append(field, value))
  form.append('file', new Blob(['GIF89a']), 'a.jpg')
  // The file must really be stored, because `withoutHost` drops a host only if the file exists
  // here.
  await fetch(`${first.url}/upload`, { method: 'POST', body: form })

  const path = `/files/${result.fileSrc}-original.jpg`
  const elsewhere = 'https://elsewhere.example/files/upFiles/b.jpg'
  // The address stands in quotes, after a space and after a comma, and each has to be found. The
  // picture on the other host isn't stored here and keeps its full address in both directions.
  const article = (host: string) => `<img src="${host}${path}"><img src="${elsewhere}"> ${host}${path},${host}${path}`
  expect(withoutHost(article('http://old.example:8080'))).toBe(article(''))
  expect(withHost(article(''), 'https://new.example')).toBe(article('https://new.example'))

  const avatar = { code: 'RWSJRZB', id: merchant.id, avatar_url: `http://old.example:8080${path}` } as const
  await first.call(merchant, 'POST /task/merchant/info/edit/avatar', avatar)
  const kept = () => db.one<{ avatar_url: string }>('SELECT avatar_url FROM merchants WHERE id = ?', merchant.id)
  expect(kept()).toEqual({ avatar_url: path })

  const { path: asked, headers } = signedRequest(name, { id: merchant.id }, first.tokenOf(merchant))
  // The request goes to the backend's own address, but the Referer names the host that the answer
  // has to use.
  const answer = await fetch(first.url + asked, { headers: { ...headers, Referer: 'https://new.example/pages/mine' } })
  expect(await answer.json()).toMatchObject({ result: { avatar_url: `https://new.example${path}` } })

  // As an earlier version has left it.
  db.update('merchants', merchant.id, { avatar_url: avatar.avatar_url })
  // The direct write above went past the conversion, so only the upgrade step can have removed the
  // host.
  const second = await upgrade(first, 'filePaths')
  expect(kept()).toEqual({ avatar_url: path })
  await second.stop()
})

// A number is how many addresses are found, a text is the message of the refusal. The last case
// passes with a foreign address because that one was stored before.
test.each([
  ['/files/upFiles/a.png?v=2023,upFiles/b.png,/static/images/c.png', '', 3],
  ['https://stranger.example/a.png', '', '不是在这里上传的'],
  ['//stranger.example/files/a.png', '', '不是在这里上传的'],
  ['javascript:alert(1)', '', '不是在这里上传的'],
  [filesInHtml('<img title=src= /files/src=//stranger.example/a.png>').join(), '', '不是在这里上传的'],
  [filesInHtml('<img title=src= /files/SRC =//stranger.example/a.png>').join(), '', '不是在这里上传的'],
  // A link to read loads nothing.
  [filesInHtml('<a href="https://friend.example/s?src=11&id=2">我的视频</a>').join(), '', 0],
  ['https://former.example/a.png,/files/upFiles/b.png', 'https://former.example/a.png', 2],
])('uploaded files lie here, or have been stored before: %s', (sent, stored, outcome) => {
  // Wrapped in a function, since `toThrow` has to make the call itself to catch the error.
  const taken = () => addressesOf(sent, 9, stored).length
  if (typeof outcome === 'string') expect(taken).toThrow(outcome)
  else expect(taken()).toBe(outcome)
})
