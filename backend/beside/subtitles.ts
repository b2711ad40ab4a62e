const marks = { '&': '&amp;', '<': '&lt;', '>': '&gt;' } as const
const written = (text: string) => text.replace(/[&<>]/g, (sign) => marks[sign as keyof typeof marks])

/** What is read in one glance: up to a stop, and never more than the two lines that a phone shows. */
const glance = /[^，。！？；,!?;\n]{1,30}[，。！？；,!?;]*/gu

const clock = (seconds: number) => new Date(Math.round(seconds * 1000)).toISOString().slice(11, 23)

/** A text as WebVTT. It takes as long as the video, and each part of it as long as it takes to read. */
export function subtitles(text: string, seconds: number) {
  const parts = (text.match(glance) ?? []).map((part) => part.trim()).filter(Boolean)
  const each = seconds / parts.join('').length
  let read = 0
  const cues = parts.map((part) => {
    const from = clock(read * each)
    read += part.length
    return `${from} --> ${clock(read * each)}\n${written(part)}\n`
  })
  return ['WEBVTT\n', ...cues].join('\n')
}
