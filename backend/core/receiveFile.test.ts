import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { expect, test } from 'vitest'
import { receiveFile } from './receiveFile'

test('a file that the disk does not take is refused once it has arrived', async () => {
  // A folder stands for a full disk: writing to it fails as well.
  const server = createServer((request, response) => {
    receiveFile(request, tmpdir(), 1e9).then(
      () => response.end('kept'),
      (refusal: Error) => response.end(refusal.message),
    )
  }).listen(0)
  const form = new FormData()
  form.append('file', new Blob([new Uint8Array(5_000_000)]), 'film.mp4')
  const { port } = server.address() as AddressInfo
  const answer = await fetch(`http://127.0.0.1:${port}`, { method: 'POST', body: form })
  expect(await answer.text()).toBe('文件暂时无法保存，请稍后再试。')
  server.close()
})
