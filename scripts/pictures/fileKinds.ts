import { amber, blue, green, grey, orange, red, soft, white } from './colours'
import { box, glyph, words, type Picture } from './shapes'

const size = 360

/** A sheet with a folded corner that names what it is. The ground reaches the edges, as tiles crop it. */
const named = (label: string, symbol: string, colour: string): Picture => ({
  width: size,
  height: size,
  body: `${box(0, 0, size, size, 0, soft(colour))}
    <path d="M116 72h96l44 44v160a16 16 0 0 1-16 16H120a16 16 0 0 1-16-16V88a16 16 0 0 1 16-16z" fill="${white}"/>
    <path d="M212 72l44 44h-32a12 12 0 0 1-12-12z" fill="${soft(colour, 0.45)}"/>
    ${glyph(symbol, colour, 146, 122, 68)}
    ${box(88, 212, 184, 52, 12, colour)}${words(label, 180, 250, 34, white)}`,
})

/** Stands for any picture or video that can't be loaded; a play mark may lie on it. */
const unseen: Picture = {
  width: size,
  height: size,
  body: box(0, 0, size, size, 0, soft(grey)) + glyph('image', soft(grey, 0.5), 110, 110, 140),
}

/** What stands for files that can't be shown as a picture. */
export const fileKindPictures: Record<string, Picture> = {
  'config/defaultIcon/mp3.jpeg': named('音频', 'music-notes', orange),
  'config/defaultIcon/MP4.jpeg': unseen,
  'config/defaultIcon/MOV.jpeg': named('MOV', 'film-strip', blue),
  'config/defaultIcon/EXCEL.jpeg': named('EXCEL', 'table', green),
  'config/defaultIcon/WORD.jpeg': named('WORD', 'text-align-left', blue),
  'config/defaultIcon/PPT.jpeg': named('PPT', 'presentation-chart', orange),
  'config/defaultIcon/PDF.jpeg': named('PDF', 'file-text', red),
  'config/defaultIcon/RAR.jpeg': named('压缩包', 'archive', amber),
  'config/defaultIcon/DEFAULT.jpeg': named('文件', 'file', grey),
}
