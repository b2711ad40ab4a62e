// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import type { LocalFile } from '@/platform/localFiles'
import { useRecordFiles } from './recordFiles'
import { uploadedFile, type UploadedFile } from './uploadedFile'

const file = (name: string) => uploadedFile(`https://files/${name}`, name)

/** A file table whose answers wait until the test lets them go. */
function fakeTable(stored: Record<string, string[]>) {
  // Held in the order of the calls; releasing one moves the later ones up a place.
  const waiting: (() => void)[] = []
  const later = <Answer>(answer: () => Answer) =>
    new Promise<Answer>((resolve) => waiting.push(() => resolve(answer())))
  const table = {
    list({ attributionId }: { attributionId: string }) {
      // The rows are taken at the call and not at the release, so a late answer carries the old
      // state. An unknown record gives undefined instead of a list.
      const rows = stored[attributionId]?.map(file)
      return later(() => rows)
    },
    add: (_file: LocalFile) => Promise.resolve(file('added')),
    // The table refuses to delete 'kept', which it tells by false and not by an error.
    delete: (id: string) => later(() => id !== 'kept'),
  }
  return {
    table,
    async answer(place = 0) {
      waiting.splice(place, 1)[0]!()
      // Lets everything that follows from the answer run before the test looks.
      await new Promise((resolve) => setTimeout(resolve))
    },
  }
}
const names = (files: UploadedFile[]) => files.map(({ id }) => id)

test('the last record named is the one whose files are shown, each once', async () => {
  const { table, answer } = fakeTable({ one: ['a', 'b'], two: ['c'] })
  const { bind, fileList, status } = useRecordFiles({ files: table })
  const shared = { tableName: 'file_rwfkb', attributionId: 'two', number: 10 }
  void bind(shared)
  // The object already handed to `bind` is changed on purpose: the first call must still count as
  // one for 'two'.
  shared.attributionId = 'one'
  void bind(shared)
  void bind(shared)
  // Waiting are 'two', 'one' and 'one'. The newest is released first, and the two older answers
  // that follow must neither replace its files nor double them.
  await answer(2)
  await answer()
  await answer()
  expect(names(fileList)).toEqual(['a', 'b'])

  shared.attributionId = 'gone'
  void bind(shared)
  // The files of the record before must go at once, without waiting for the answer.
  expect(fileList).toEqual([])
  await answer()
  expect(status.value).toBe('failed')
})

test('an answer older than what the user did changes nothing', async () => {
  const stored = { one: ['a', 'b', 'kept'] }
  const { table, answer } = fakeTable(stored)
  const { bind, load, hold, remove, fileList } = useRecordFiles({ files: table })
  void bind({ tableName: 'file_rwfkb', attributionId: 'one' })
  await answer()

  void load()
  hold(file('new'))
  void remove(fileList[0]!)
  // Comes after `load` has taken its rows, so that answer still has 'a' and lacks 'new'. It must
  // undo neither the removal nor the addition.
  stored.one = ['b', 'kept', 'new']
  await answer()
  expect(names(fileList)).toEqual(['b', 'kept', 'new'])
  await answer(1)
  await answer()
  expect(names(fileList)).toEqual(['b', 'kept', 'new'])

  // 'kept' leaves the list at once and, when the table refuses, returns to its old place between
  // 'b' and 'new'.
  void remove(fileList[1]!)
  expect(names(fileList)).toEqual(['b', 'new'])
  await answer()
  expect(names(fileList)).toEqual(['b', 'kept', 'new'])
})
