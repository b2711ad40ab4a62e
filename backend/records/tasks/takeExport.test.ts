/*
 * Exports a task with handed-in work, unzips the spreadsheet and looks for picture links and the
 * name of the state in its XML parts. The take comes from the seeds and has its pictures written
 * straight into the database.
 */
import { strFromU8, unzipSync } from 'fflate'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { takeStates } from '../../../contract/tasks/takes'
import { db } from '../../core/database'
import { people, startBackend } from '../../testing'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

test('files of handed-in work open from the spreadsheet, which names states as its merchant knows them', async () => {
  const work = db.one<{ id: string; task_id: string }>(
    'SELECT id, task_id FROM takes WHERE merchant_id = ? AND status = ?',
    people.merchant.id,
    takeStates.submitted,
  )!
  const pictures = ['/files/upFiles/a.png-original.jpg', '/files/upFiles/b.png-original.jpg']
  // Both pictures stand in one step, joined by a comma, and each has to become a link of its own.
  const steps = [{ content: '', feedbackType: 1, feedbackVal: pictures.join() }]
  db.update('takes', work.id, { work: JSON.stringify(steps) })
  const { task_id } = work
  const { result } = await backend.call(people.merchant, 'GET /task/capital/feedback/export', { task_id })
  const file = await fetch(new URL(result, backend.url))
  const parts = unzipSync(new Uint8Array(await file.arrayBuffer()))
  const part = (name: string) => strFromU8(parts[`xl/${name}`]!)
  const targets = part('worksheets/_rels/sheet1.xml.rels')
  for (const picture of pictures) expect(targets).toContain(`Target="${backend.url}${picture}"`)
  // F is the sixth column, 附件. The links have to follow directly after the sheet's data.
  expect(part('worksheets/sheet1.xml')).toMatch(/<\/sheetData><hyperlinks><hyperlink [^>]*ref="F\d+"/)
  expect(part('sharedStrings.xml')).toContain('待结算')
})
