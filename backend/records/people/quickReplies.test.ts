/*
 * Checks through the real endpoints that a user's phrases stay in the order given to them and that
 * only their owner can delete them. The steps build on each other, since each changes the list
 * that the next one reads.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { people, startBackend } from '../../testing'

const { merchant, talent } = people
let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

const list = async () => (await backend.call(merchant, 'GET /complaints/quickReplyQuotesList')).result
const texts = async () => (await list()).map(({ content }) => content)

test('phrases keep the order that their owner gives them', async () => {
  const before = await texts()
  // The blank phrase is refused, so only two are added.
  for (const content of ['一', '二', ' '])
    await backend.call(merchant, 'POST /complaints/saveQuickReplyQuotes', { content })
  expect(await texts()).toEqual([...before, '一', '二'])

  // The list is sent back to front and numbered from 1. The extra name must not change any phrase,
  // as the comparison of the texts shows.
  const turned = (await list()).reverse().map(({ id }, at) => ({ id, name: '改了', sort: at + 1 }))
  // One that was added on another phone meanwhile is in no list.
  await backend.call(merchant, 'POST /complaints/saveQuickReplyQuotes', { content: '三' })
  await backend.call(merchant, 'POST /complaints/updateQuickReplyQuotesListById', { updateList: turned })
  expect(await texts()).toEqual(['二', '一', ...[...before].reverse(), '三'])

  // Another user's request with the same id leaves the phrase in place; the owner's removes it,
  // and the next one moves up.
  const [first] = await list()
  await backend.call(talent, 'POST /complaints/deleteQuickReplyQuotesById', { id: first!.id })
  expect((await texts())[0]).toBe('二')
  await backend.call(merchant, 'POST /complaints/deleteQuickReplyQuotesById', { id: first!.id })
  expect((await texts())[0]).toBe('一')
})
