// @vitest-environment happy-dom
import { createApp, nextTick } from 'vue'
import { afterEach, expect, it } from 'vitest'
import { newHooks, pageKey, type Page } from '@/platform/page'
import { useFieldOfForm, useForm } from './useForm'

/**
 * A new object each time, because `useForm` makes it reactive and writes into it.
 */
const begin = () => ({ name: '', phone: '', code: '', skills: [] as string[] })
/**
 * What unmounts the forms still open, the newest last.
 */
const open: (() => void)[] = []

/** The form as a page opens it; `lose` is a page that goes without a word. */
function openForm(about = '', secret: 'code'[] = ['code'], kind?: 'name', apart = false) {
  let form!: ReturnType<typeof useForm<ReturnType<typeof begin>>>
  const app = createApp({
    render: () => null,
    setup: () =>
      void (form = useForm(begin(), {
        about,
        kind,
        apart,
        secret,
        checks: ({ name, phone }) => ({ phone: !phone && '请输入联系电话！', name: !name && '请输入姓名！' }),
      })),
  })
  // Path and `about` make up the key of the kept copy. The path is the same throughout, so `about`
  // alone tells the forms apart.
  app.provide(pageKey, { record: { id: 1, path: '/entry', params: {} }, hooks: newHooks() } as unknown as Page)
  app.mount(document.createElement('div'))
  open.push(() => app.unmount())
  // Unmounts the form opened last, whichever form it is called on, so a form must be lost before
  // the next is opened.
  return { ...form, lose: () => open.pop()!() }
}
afterEach(() => {
  // Unmounts first and clears the storage after that, so no copy reaches the next test.
  open.splice(0).forEach((close) => close())
  localStorage.clear()
})

it('what was typed comes back after the page was lost, in its own form only, and never a code', async () => {
  const first = openForm('a')
  Object.assign(first.values, { name: '林一', code: '1234' })
  first.values.skills.push('剪辑')
  // The copy is written by a watcher, which runs with the next tick; unmounting sooner would stop
  // it before it has written.
  await nextTick()
  first.lose()
  expect(openForm('b').values).toEqual(begin())
  const again = openForm('a')
  expect(again.values).toEqual({ ...begin(), name: '林一', skills: ['剪辑'] })
  again.saved()
  await nextTick()
  again.lose()
  expect(openForm('a').values).toEqual(begin())
})

it('the stored record arrives around what the user has typed meanwhile, and an emptied field stays empty', async () => {
  const form = openForm()
  form.values.name = '新名字'
  // The name differs from what the form began with and so counts as typed; the phone is untouched
  // and takes the stored number.
  form.fill({ name: '旧名字', phone: '13800000001' })
  expect(form.values).toMatchObject({ name: '新名字', phone: '13800000001' })
  form.values.phone = ''
  await nextTick()
  form.lose()
  const again = openForm()
  // An empty phone equals the beginning, so comparing values can't show that it was emptied. The
  // kept copy still names the field, and that wins over the stored number.
  again.fill({ name: '旧名字', phone: '13800000001' })
  expect(again.values).toMatchObject({ name: '新名字', phone: '' })
  again.values.name = '旧名字'
  again.values.phone = '13800000001'
  // Changes are measured against the stored record, so typing its values again leaves none.
  expect(again.changed.value).toBe(false)
})

// Each row has the record found on the second visit, its state and what the form then shows. The
// first visit saw phone `1` and `rejected`. The second row differs in a field, the third in the
// state alone, and either is enough to drop the typed name.
it.each([
  ['stands as it did', { name: '旧名字', phone: '1' }, 'rejected', { name: '新名字', phone: '1' }],
  ['was changed elsewhere', { name: '旧名字', phone: '2' }, 'rejected', { name: '旧名字', phone: '2' }],
  ['was decided about', { name: '旧名字', phone: '1' }, 'approved', { name: '旧名字', phone: '1' }],
])('what was typed before the page was lost comes back as long as the record %s', async (_, stored, state, shown) => {
  const form = openForm('a')
  form.fill({ name: '旧名字', phone: '1' }, 'rejected')
  form.values.name = '新名字'
  await nextTick()
  form.lose()
  const again = openForm('a')
  again.fill(stored, state)
  expect(again.values).toMatchObject(shown)
  // What is typed from now on belongs to the record as it is now.
  again.values.phone = '3'
  await nextTick()
  again.lose()
  const third = openForm('a')
  third.fill(stored, state)
  // The copy now lies over the record as the second visit found it. The third visit finds the same
  // one, so phone `3` stays.
  expect(third.values).toMatchObject({ ...shown, phone: '3' })
})

it('of fields that stand apart, only those that were changed elsewhere lose what was typed', async () => {
  // Nothing is secret here: secret fields are left out of the remembered record, and a change of
  // `code` on the server would go unnoticed.
  const openResume = () => openForm('a', [], undefined, true)
  const form = openResume()
  form.fill({ name: '旧名字', phone: '1', code: 'no default' })
  Object.assign(form.values, { name: '新名字', phone: '2' })
  await nextTick()
  form.lose()
  const again = openResume()
  again.fill({ name: '旧名字', phone: '3', code: 'default' })
  // Phone and code have changed on the server, so the typed `2` gives way to `3`. The stored name
  // is as before, so the typed one stays.
  expect(again.values).toMatchObject({ name: '新名字', phone: '3', code: 'default' })
})

it('what was typed for another kind of record never decides which kind it is', async () => {
  const form = openForm('a', ['code'], 'name')
  form.fill({ name: 'person', phone: '1' })
  Object.assign(form.values, { name: 'company', phone: '' })
  await nextTick()
  form.lose()
  const again = openForm('a', ['code'], 'name')
  again.fill({ name: 'person', phone: '1' })
  // The record itself hasn't changed, but the kept `company` isn't the stored `person`. That drops
  // all that was typed, the emptied phone included.
  expect(again.values).toMatchObject({ name: 'person', phone: '1' })
})

it('a field that is written on another page comes back with the form', async () => {
  const form = openForm('a')
  form.values.phone = '13800000001'
  // The form's copy must be written before the other page reads it, or the phone number would be
  // missing from what that page writes back.
  await nextTick()
  const name = useFieldOfForm({ path: '/entry', about: 'a' }, 'name', '')
  name.value = '林一'
  await nextTick()
  form.lose()
  expect(openForm('a').values).toMatchObject({ name: '林一', phone: '13800000001' })
  expect(useFieldOfForm({ path: '/entry', about: 'a' }, 'name', '').value).toBe('林一')
})

it('a form that is sent again after the page was lost without an answer is the same intention, and the next one is not', async () => {
  const keys: string[] = []
  // Notes the key, then fails without a reason, as a request does that gets no answer.
  const lost = async ({ intention_key }: { intention_key: string }) => {
    keys.push(intention_key)
    throw undefined
  }
  // Without secrets, since a form that has some gives `useIntention` no name to remember the
  // intention by.
  const first = openForm('a', [])
  await first.confirmed({ name: '林一' }, lost).catch(() => {})
  first.lose()
  const again = openForm('a', [])
  await again.confirmed({ name: '林一' }, lost).catch(() => {})
  again.saved()
  await again.confirmed({ name: '林一' }, lost).catch(() => {})
  // `confirmed` sends a second time when no answer comes, so the first four keys belong to the two
  // calls before `saved`. The fifth comes after it, from a renewed intention.
  expect(new Set(keys.slice(0, 4)).size).toBe(1)
  expect(keys[4]).not.toBe(keys[0])
})
