/** No server takes a larger one, and the phone holds the new file in its memory. */
const largest = 200 * 1024 * 1024

/**
 * iPhones hand over videos as .MOV, which many phones and servers don't take. What their album gives out is packed anew
 * as it is; other videos are converted where the phone can do that, and nothing comes back where it can't.
 */
export async function asMp4(video: File, onProgress?: (part: number) => void): Promise<File | undefined> {
  if (video.size > largest) return video
  const { BlobSource, BufferTarget, Conversion, Input, Mp4OutputFormat, Output, MP4, QTFF } = await import('mediabunny')
  const target = new BufferTarget()
  const conversion = await Conversion.init({
    input: new Input({ formats: [QTFF, MP4], source: new BlobSource(video) }),
    output: new Output({ format: new Mp4OutputFormat(), target }),
    tracks: 'primary',
    video: { codec: 'avc' },
    audio: { codec: 'aac' },
    // They tell where it was taken.
    tags: {},
    showWarnings: false,
  })
  if (conversion.discardedTracks.length || !conversion.isValid) return
  conversion.onProgress = onProgress
  await conversion.execute()
  return new File([target.buffer!], video.name.replace(/\.\w+$/, '.mp4'), { type: 'video/mp4' })
}
