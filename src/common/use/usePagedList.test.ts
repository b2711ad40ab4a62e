/*
 * Runs `usePagedList` against a small server whose rows the tests change between requests, and
 * compares what is shown with what the server holds. `asked` records the page numbers, which shows
 * when a request was saved or repeated. Some tests hold answers back and release them by hand to
 * create overlaps. The last table goes through the ways in which a list can find its end.
 */
import { effectScope } from 'vue'
import { describe, expect, it } from 'vitest'
import type { PageRequest } from '@contract/envelope'
import { sameQuestion, usePagedList } from './usePagedList'

interface Row {
  id: number
}

/** A server with rows that can change between two pages. */
function server(count: number, most = 100) {
  const rows: Row[] = Array.from({ length: count }, (_, index) => ({ id: index + 1 }))
  const asked: number[] = []
  const answer = ({ pageNo, pageSize: wished }: PageRequest) => {
    // A server may give less than was asked for, and it then counts its pages by the smaller size,
    // which the list has to notice in `size`.
    const pageSize = Math.min(wished, most)
    asked.push(pageNo)
    // The slice is a copy taken at the time of asking, so an answer released later still shows the
    // old state.
    const records = rows.slice((pageNo - 1) * pageSize, pageNo * pageSize)
    const pages = Math.ceil(rows.length / pageSize)
    const result = { records, total: rows.length, pages, current: pageNo, size: pageSize }
    return { success: true, code: 200, message: '', result }
  }
  return { rows, asked, answer }
}

/**
 * The list registers a cleanup with `onScopeDispose`, so it is created within a scope, as it would
 * be in a component.
 */
const list = <Item>(...args: Parameters<typeof usePagedList<Item>>) =>
  effectScope().run(() => usePagedList<Item>(...args))!

const answered = (result: unknown) => ({ success: true, code: 200, message: '', result })

const ids = (items: Row[]) => items.map((item) => item.id)

describe('usePagedList', () => {
  it('appends page after page until the end and replaces everything on a refresh', async () => {
    const { rows, answer, asked } = server(23)
    const shown = list<Row>(async (page) => answer(page))
    await shown.load()
    await shown.more()
    expect([shown.items.value.length, shown.finished.value]).toEqual([20, false])
    await shown.more()
    expect([shown.items.value.length, shown.finished.value]).toEqual([23, true])
    await shown.more()
    // The fourth call sends nothing, because the list is finished after 23 rows.
    expect(asked).toEqual([1, 2, 3])
    rows.unshift({ id: 99 })
    await shown.refresh()
    expect(ids(shown.items.value)).toEqual([99, 1, 2, 3, 4, 5, 6, 7, 8, 9])
  })

  it('asks for the next page of the same question, whatever was typed since', async () => {
    let typed = ''
    const question = sameQuestion(() => typed)
    const asked: string[] = []
    const shown = list<Row>(async (page) => {
      asked.push(question(page))
      return server(23).answer(page)
    })
    await shown.load()
    typed = 'half a wo'
    await shown.more()
    await shown.load()
    // Page 2 repeats the empty question of page 1; the new words are read when page 1 is asked for
    // again.
    expect(asked).toEqual(['', '', 'half a wo'])
  })

  it('renews as many rows as are shown, and goes on after them', async () => {
    const { rows, answer, asked } = server(35)
    const shown = list<Row>(async (page) => answer(page))
    await shown.load()
    await shown.more()
    // The row goes on the server alone, without `remove`, so the list learns of it by the renewal.
    rows.splice(3, 1)
    await shown.renew()
    expect(ids(shown.items.value)).toEqual(ids(rows).slice(0, 20))
    while (!shown.finished.value) await shown.more()
    // Two pages of 10 are renewed as a single page 1 of 20 rows. That counts as two pages read, so
    // the list goes on with 3 and not with 2.
    expect([ids(shown.items.value), asked]).toEqual([ids(rows), [1, 2, 1, 3, 4]])
    await shown.renew()
    expect([shown.items.value.length, shown.finished.value]).toEqual([34, true])
  })

  it.each([100, 30])('renews a long list without a gap where the server gives %i rows at once', async (most) => {
    const { rows, answer } = server(300, most)
    const shown = list<Row>(async (page) => answer(page))
    await shown.load()
    while (shown.items.value.length < 270) await shown.more()
    rows.splice(3, 1)
    await shown.renew()
    // 27 pages are renewed in three requests for 90 rows. A server that gives at most 30 answers
    // with rows 1 to 90 of its list; the list then counts 9 pages as read and goes on with page
    // 10, so nothing is left out.
    expect(ids(shown.items.value)).toEqual(ids(rows).slice(0, most === 100 ? 270 : 90))
    while (!shown.finished.value) await shown.more()
    expect(ids(shown.items.value)).toEqual(ids(rows))
  })

  it('loses no row and shows none twice when rows go or come between two pages', async () => {
    const { rows, answer } = server(30)
    const shown = list<Row>(async (page) => answer(page))
    await shown.load()
    // Three removed rows pull three unread ones into page 1. The next request therefore asks for
    // page 1 again and adds the rows 11 to 13, which page 2 would have passed over.
    for (const gone of rows.splice(0, 3)) shown.remove(gone)
    while (!shown.finished.value) await shown.more()
    expect(ids(shown.items.value)).toEqual(ids(rows))

    await shown.load()
    rows.unshift({ id: 100 }, { id: 101 })
    while (!shown.finished.value) await shown.more()
    // The two new rows push two known ones into page 2, where they are dropped by their id. The
    // new ones stand above what has been read and stay out until the list starts over.
    expect(ids(shown.items.value)).toEqual(ids(rows).slice(2))
  })

  it('takes a row out for good while an older answer is under way', async () => {
    const { rows, answer } = server(35)
    const waiting: (() => void)[] = []
    const shown = list<Row>((page) => {
      const early = answer(page)
      return new Promise((resolve) => waiting.push(() => resolve(early)))
    })
    const settle = async () => {
      while (waiting.length) {
        waiting.shift()!()
        // A timeout lets the list take in the answer and, where it brought nothing new, ask for
        // the next page, which the loop then finds in `waiting`.
        await new Promise((resolve) => setTimeout(resolve))
      }
    }
    void shown.load()
    await settle()
    for (const ask of [shown.refresh, shown.more]) {
      void ask()
      // The argument is worked out first, so the server has lost the row before `remove` asks
      // again. The answer already under way still holds it and is dropped.
      shown.remove(rows.shift()!)
      await settle()
      expect(ids(shown.items.value)).toEqual(ids(rows).slice(0, shown.items.value.length))
    }
    while (!shown.finished.value) {
      void shown.more()
      await settle()
    }
    expect(ids(shown.items.value)).toEqual(ids(rows))
  })

  it('drops the answer to an older question', async () => {
    const { answer } = server(5)
    const answers: (() => void)[] = []
    let tab = 'old'
    const shown = list<Row & { tab: string }>((page) => {
      const asked = tab
      return new Promise((resolve) => {
        const { result, ...envelope } = answer(page)
        const records = result.records.map((row) => ({ ...row, tab: asked }))
        answers.push(() => resolve({ ...envelope, result: { ...result, records } }))
      })
    })
    const first = shown.load()
    tab = 'new'
    const second = shown.load()
    // The newer question is answered first; the older answer comes after it and must not replace
    // its rows.
    answers[1]!()
    await second
    answers[0]!()
    await first
    expect(shown.items.value.map((row) => row.tab)).toEqual(Array(5).fill('new'))
  })

  it('keeps the page number when a page fails, and goes on from there', async () => {
    const { answer, asked } = server(25)
    let broken = false
    const shown = list<Row>(async (page) => (broken ? Promise.reject() : answer(page)))
    await shown.load()
    broken = true
    await shown.more()
    expect([shown.status.value, shown.items.value.length]).toEqual(['failed', 10])
    broken = false
    await shown.retry()
    expect([shown.status.value, shown.items.value.length]).toEqual(['idle', 20])
    // The broken request never reached `answer`, so it is not recorded. The retry asks for page 2,
    // since a failure leaves the last page read as it was.
    expect(asked).toEqual([1, 2])

    broken = true
    await shown.refresh()
    // A failed refresh keeps the 20 rows, and the retry repeats the refresh, not the next page.
    expect([shown.status.value, shown.items.value.length]).toEqual(['failed', 20])
    broken = false
    await shown.retry()
    expect([shown.items.value.length, asked]).toEqual([10, [1, 2, 1]])
  })

  const stats = (data: unknown) => ({ status: '0000', codemsg: '', data: data as never })
  const uncounted = (records: Row[]) => ({ records, total: 0, pages: 0 }) as never
  // With two rows to a page, the statistics list ends at a page of one row. Where the same rows
  // come for every page, no page is short, and it is the lack of new rows that ends the list. A
  // bare list is complete after one request, although its three rows are more than a page.
  it.each<[string, (page: number) => object, number[]]>([
    ['a short page', (page) => stats({ list: page === 1 ? [{ id: 1 }, { id: 2 }] : [{ id: 3 }] }), [1, 2, 3]],
    ['a statistics answer without data', () => stats(null), []],
    [
      'a server that does not count',
      (page) => answered(uncounted([{ id: page }, { id: -page }].slice(page - 1))),
      [1, -1, -2],
    ],
    ['a server that sends the same rows for every page', () => stats({ list: [{ id: 1 }, { id: 2 }] }), [1, 2]],
    ['a bare list', () => answered([{ id: 1 }, { id: 2 }, { id: 3 }]), [1, 2, 3]],
    ['no result at all', () => answered(null), []],
  ])('finds the end by %s', async (_, answer, expected) => {
    const shown = list<Row>(async ({ pageNo }) => answer(pageNo) as never, { pageSize: 2 })
    await shown.load()
    await shown.more()
    expect([ids(shown.items.value), shown.finished.value, shown.empty.value]).toEqual([
      expected,
      true,
      !expected.length,
    ])
  })
})
