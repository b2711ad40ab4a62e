/*
 * Packs two short clips with `asMp4` and checks what comes back. The first result is read again
 * with mediabunny, so that container, codecs and length are taken from the bytes and not from the
 * file's name.
 */
import { readFileSync } from 'node:fs'
import { ALL_FORMATS, BlobSource, Input } from 'mediabunny'
import { expect, test } from 'vitest'
import { asMp4 } from './videos'

/**
 * Every clip gets the same name in capitals, so the test also shows that `.MOV` gives way to
 * `.mp4`.
 */
const clip = (name: string) => new File([readFileSync(`${import.meta.dirname}/clips/${name}`)], 'IMG_0001.MOV')

test("an iPhone's video is packed as MP4, picture and sound as they were", async () => {
  const video = (await asMp4(clip('h264.mov')))!
  expect([video.name, video.type]).toEqual(['IMG_0001.mp4', 'video/mp4'])
  const input = new Input({ formats: ALL_FORMATS, source: new BlobSource(video) })
  expect(await input.getMimeType()).toMatch(/^video\/mp4; codecs="avc1\.\w+, mp4a/)
  expect(await input.computeDuration()).toBeCloseTo(0.6, 1)
})

// Node.js converts as little as an old phone.
test('a video that has to be converted is left out where that is impossible', async () => {
  expect(await asMp4(clip('hevc.mov'))).toBeUndefined()
})
