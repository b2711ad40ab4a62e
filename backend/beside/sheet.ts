import writeExcelFile from 'write-excel-file/node'

export interface Column {
  heading: string
  width: number
}

/** Texts are written as texts, so nothing that somebody has typed runs as a formula. */
const cell = (value: string | number) =>
  typeof value === 'string' ? { value, type: String } : { value, type: Number, format: '0.00' }

/** An Excel file of texts and amounts. */
export function sheet(name: string, columns: Column[], rows: (string | number)[][]) {
  const headings = columns.map(({ heading }) => ({ ...cell(heading), fontWeight: 'bold' as const }))
  const widths = columns.map(({ width }) => ({ width }))
  const file = writeExcelFile([headings, ...rows.map((row) => row.map(cell))], {
    sheet: name,
    columns: widths,
    stickyRowsCount: 1,
  })
  return file.toBuffer()
}
