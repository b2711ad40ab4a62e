import { writeFile } from 'node:fs/promises'
import {
  EncodedAudioPacketSource,
  EncodedPacketSink,
  EncodedVideoPacketSource,
  FilePathSource,
  FilePathTarget,
  Input,
  MP4,
  Mp4OutputFormat,
  Output,
  QTFF,
  TextSubtitleSource,
  type EncodedPacket,
  type InputAudioTrack,
  type InputVideoTrack,
} from 'mediabunny'
import { refuse } from '../core/refuse'
import { subtitles } from './subtitles'

type Track = InputVideoTrack | InputAudioTrack

const open = (path: string) => new Input({ source: new FilePathSource(path), formats: [MP4, QTFF] })

/** What a player is told once for a whole track. */
async function encodingOf(track: Track) {
  const config = await track.getDecoderConfig()
  const rotation = track.isVideoTrack() && (await track.getRotation())
  return JSON.stringify([config, rotation], (_name, value: unknown) =>
    value instanceof Uint8Array ? Buffer.from(value).toString('hex') : value,
  )
}

/** Nothing is encoded anew, so that what follows one another has to be of one kind. */
async function needOneEncoding(tracks: Track[]) {
  const kinds = new Set(await Promise.all(tracks.map(encodingOf)))
  if (kinds.size > 1) refuse('所选视频的格式不一致，无法合成，请更换视频后再试。')
}

const needed = <Part>(part: Part | null) => part ?? refuse('所选视频或音乐无法读取，请更换后再试。')

type Add = (packet: EncodedPacket, about: { decoderConfig?: never }) => Promise<void>

/** Lets a track begin at a time of the new video, and answers when it is over there. */
async function copy(track: Track, add: Add, from: number, until = Infinity) {
  const decoderConfig = (await track.getDecoderConfig()) as never
  const later = from - (await track.getFirstTimestamp())
  for await (const packet of new EncodedPacketSink(track).packets()) {
    const timestamp = packet.timestamp + later
    if (timestamp >= until) break
    await add(packet.clone({ timestamp }), { decoderConfig })
  }
  return later + (await track.computeDuration())
}

/** A track can be there and hold nothing. Music like that would begin again for ever. */
async function filled<Kind extends Track>(found: Kind | null) {
  const track = needed(found)
  return needed((await track.computeDuration()) > (await track.getFirstTimestamp()) ? track : null)
}

/** Writes the video, and answers its subtitles. */
async function merge(clips: Input[], music: Input | undefined, text: string, output: Output) {
  const pictures = await Promise.all(clips.map((clip) => clip.getPrimaryVideoTrack().then(filled)))
  await needOneEncoding(pictures)
  const song = music && (await filled(await music.getPrimaryAudioTrack()))
  const sounds = song ? [] : await Promise.all(clips.map((clip) => clip.getPrimaryAudioTrack()))
  const heard = song ?? sounds.find((sound) => !!sound)
  await needOneEncoding(sounds.filter((sound) => !!sound))

  const picture = new EncodedVideoPacketSource(needed(await pictures[0]!.getCodec()))
  output.addVideoTrack(picture, { rotation: await pictures[0]!.getRotation() })
  const sound = heard && new EncodedAudioPacketSource(needed(await heard.getCodec()))
  if (sound) output.addAudioTrack(sound)
  const words = new TextSubtitleSource('webvtt')
  output.addSubtitleTrack(words, { languageCode: 'zho' })
  await output.start()

  let end = 0
  for (const [at, clip] of pictures.entries()) {
    const from = end
    end = await copy(clip, (packet, about) => picture.add(packet, about), from)
    if (sounds[at]) await copy(sounds[at], (packet, about) => sound!.add(packet, about), from, end)
  }
  for (let from = 0; song && from < end;) {
    from = await copy(song, (packet, about) => sound!.add(packet, about), from, end)
  }
  const cues = subtitles(text, end)
  await words.add(cues)
  await output.finalize()
  return cues
}

/**
 * Makes one video of clips, in their order, with a text as its subtitles. Music takes the place of the clips' own sound,
 * and begins again when it is shorter. The subtitles lie in a file of their own too: browsers show no others.
 */
export async function mergeClips(clips: string[], music: string, text: string, into: { video: string; words: string }) {
  const inputs = clips.map(open)
  const song = music ? open(music) : undefined
  const output = new Output({
    format: new Mp4OutputFormat({ fastStart: 'in-memory' }),
    target: new FilePathTarget(into.video),
  })
  try {
    await writeFile(into.words, await merge(inputs, song, text, output))
  } finally {
    // The process goes on to other works, and would keep each file open.
    for (const input of [...inputs, song]) input?.dispose()
    if (output.state !== 'finalized') await output.cancel()
  }
}
