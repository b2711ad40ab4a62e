/*
 * Turns rows of texts, amounts and file addresses into the bytes of an Excel file. Lists are first
 * spread over columns of their own, so that each address has one cell. The positions of these
 * cells then go to `opening`, which adds the links to the sheet's XML while the library writes it.
 */
import writeExcelFile from 'write-excel-file/node'
import {
  getCellAddress,
  getOrderOfSiblings,
  insertElementMarkupAccordingToOrderOfSiblings,
  sanitizeAttributeValue,
} from 'write-excel-file/utility'

export interface Column {
  heading: string
  width: number
}
/** A list holds the addresses of files. Each gets a column of its own, and opens by a tap. */
export type Cell = string | number | string[]

/** Texts are written as texts, so nothing that somebody has typed runs as a formula. */
const cell = (value: string | number) =>
  typeof value === 'string' ? { value, type: String } : { value, type: Number, format: '0.00' }

const relationships = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships'
const sheetFile = 'xl/worksheets/sheet{id}.xml'

/** Has the cells that hold these addresses lead there. */
function opening(links: { at: string; address: string }[]) {
  // The position in `links` ties a mark in the sheet to its target in the relationships file: both
  // call the first one `rId-link-0`.
  const marks = links.map(({ at }, id) => `<hyperlink xmlns:r="${relationships}" ref="${at}" r:id="rId-link-${id}"/>`)
  const targets = links.map(
    ({ address }, id) =>
      `<Relationship Id="rId-link-${id}" Type="${relationships}/hyperlink" Target="${sanitizeAttributeValue(address)}" TargetMode="External"/>`,
  )
  // The format prescribes the order of a worksheet's children, so the marks can't simply be
  // appended.
  const order = getOrderOfSiblings(sheetFile, 'worksheet')!
  const insert = (xml: string) =>
    insertElementMarkupAccordingToOrderOfSiblings(xml, `<hyperlinks>${marks.join('')}</hyperlinks>`, order, 'worksheet')
  return {
    files: {
      transform: {
        [sheetFile]: { transform: (xml: string) => (links.length ? insert(xml) : xml) },
        'xl/worksheets/_rels/sheet{id}.xml.rels': { insert: () => targets.join('') },
      },
    },
  }
}

type Placed = string | number | { address: string }

/** An Excel file of texts, amounts and files. */
export function sheet(name: string, columns: Column[], rows: Cell[][]) {
  // The longest list decides, and one column is the least: lists of 0, 3 and 2 files give 3, and
  // no rows at all give 1.
  const places = columns.map((_, at) =>
    rows.reduce((most, { [at]: one }) => Math.max(most, Array.isArray(one) ? one.length : 1), 1),
  )
  // With three places, "Photo" becomes "Photo", "Photo2" and "Photo3", all of the same width.
  const spread = columns.flatMap(({ heading, width }, at) =>
    Array.from({ length: places[at]! }, (_, place) => ({ heading: place ? `${heading}${place + 1}` : heading, width })),
  )
  // Shorter lists are filled up with empty addresses, or the columns after them would shift to the
  // left.
  const lines = rows.map((row) =>
    row.flatMap((one, at): Placed[] =>
      Array.isArray(one) ? Array.from({ length: places[at]! }, (_, place) => ({ address: one[place] ?? '' })) : [one],
    ),
  )
  // `row + 1` steps over the headings. Empty addresses get no link.
  const links = lines.flatMap((line, row) =>
    line.flatMap((one, column) =>
      typeof one === 'object' && one.address ? [{ at: getCellAddress(row + 1, column), address: one.address }] : [],
    ),
  )
  const headings = spread.map(({ heading }) => ({ ...cell(heading), fontWeight: 'bold' as const }))
  const cells = lines.map((line) => line.map((one) => cell(typeof one === 'object' ? one.address : one)))
  const file = writeExcelFile(
    [headings, ...cells],
    { sheet: name, columns: spread.map(({ width }) => ({ width })), stickyRowsCount: 1 },
    { features: [opening(links)] },
  )
  return file.toBuffer()
}
