/*
 * Feeds damaged texts to the readers of steps and details, and checks what is restored and what is
 * given up. They differ in how they fail: the functions for editing answer undefined, those for
 * reading something empty to show.
 */
import { expect, test } from 'vitest'
import { detailsToEdit, detailsToRead, stepsToEdit, stepsToRead } from './stepText'

const contents = (steps: { content: string }[] | undefined) => steps?.map(({ content }) => content)

// A raw line break makes JSON.parse fail, so the mended text is read, and cleaning then turns \r\n
// into one \n. In the last case the backslash before 作 is no escape and is doubled, while the one
// before the quote is taken for an escape and is gone afterwards.
test.each([
  ['a sound list', '[{"content":"点赞","src":""},{"content":"评论"}]', ['点赞', '评论']],
  ['a real line break', '[{"content":"点赞\r\n评论","src":""}]', ['点赞\n评论']],
  ['an escaped line break', '[{"content":"点赞\\n评论"}]', ['点赞\n评论']],
  ['what word processors paste', '[{"content":"点赞\v1.\t评论\\f转发\r"}]', ['点赞\n1.\t评论\n转发\n']],
  ['line breaks between the fields', '[\n  {\n"content": "点\n赞"\n}\n]', ['点\n赞']],
  ['quotes within a text', '[{"content":"发布"好物","真香"笔记","feedbackType":0}]', ['发布"好物","真香"笔记']],
  ['quotes at both ends', '[{"content":""好物""},{"content":""真香"","src":""}]', ['"好物"', '"真香"']],
  ['some quotes with their backslash', '[{"content":"\\"好物\\"和"真香"\n"}]', ['"好物"和"真香"\n']],
  ['HTML with attributes', '[{"content":"<p style="color: red">点赞</p>"}]', ['<p style="color: red">点赞</p>']],
  ['a lone backslash', '[{"content":"保存到 D:\\作品\\"好物"","src":""}]', ['保存到 D:\\作品"好物"']],
])('%s is read, and comes back whole for editing', (_, sent, expected) => {
  expect(contents(stepsToEdit(sent))).toEqual(expected)
  expect(contents(stepsToRead(sent))).toEqual(expected)
})

test('what is unreadable can be neither shown nor saved over; what is empty can', () => {
  // The first two texts have no end of a value that mend could find, the third is no JSON, and the
  // last two parse but are no list of records.
  for (const lost of ['[{"content":"点赞', '[{"content":"点赞"', '不是列表', '{"content":"点赞"}', '["点赞"]']) {
    expect(stepsToRead(lost)).toEqual([])
    expect(stepsToEdit(lost)).toBeUndefined()
  }
  // The text 'null' counts as empty as well, although parsed it would be no list.
  for (const empty of ['', null, undefined, 'null', '[]']) expect(stepsToEdit(empty)).toEqual([])
})

test('requirements that are one record are read the same way', () => {
  const sent = '{"manufacture":"商家提供"作品"","manufacture_index":0,"product_link":"1\n2"}'
  expect(detailsToRead(sent)).toMatchObject({ manufacture: '商家提供"作品"', product_link: '1\n2' })
  // An empty list is no record, so it is not taken for empty details.
  expect(detailsToEdit('[]')).toBeUndefined()
  expect([detailsToEdit(''), detailsToRead('{')]).toEqual([{}, {}])
})

test('a long damaged text does not hold up the page', () => {
  const begun = performance.now()
  // No quote here ends a value, so mend stops at the first start. Searching on from each of the
  // 40,000 starts would run through the rest of the text every time.
  stepsToRead('[{"content":"'.repeat(40_000))
  stepsToRead(`[{"content":"${'"'.repeat(200_000)}`)
  expect(performance.now() - begun).toBeLessThan(1000)
})
