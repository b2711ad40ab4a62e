// @vitest-environment happy-dom
import variant from '@jitl/quickjs-wasmfile-release-sync'
import { createApp } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { $http } from '@/common/service/http'
import { newHooks, pageKey, type Page } from '@/platform/page'
import type { ControlKind, FormField, TableMeta } from '@contract/forms/descriptions'
import { feedback, formComponent, type SheetDifferences } from './differences'
import type { Values } from './fieldValues'
import { useSaving } from './saving'
import { useSheet } from './sheet'

vi.mock('./scripts/sandbox', async (original) => {
  const { openSandbox } = await original<typeof import('./scripts/sandbox')>()
  return { openBrowserSandbox: () => openSandbox(variant) }
})

/** What the servers answer, by path; a function is asked each time. */
let answers: Record<string, unknown>
let asked: [path: string, sent: Values][]
const answer = (path: string, sent: Values = {}) => {
  asked.push([path, JSON.parse(JSON.stringify(sent)) as Values])
  const given = answers[path]
  const result: unknown = typeof given === 'function' ? (given as (sent: Values) => unknown)(sent) : given
  return result instanceof Promise ? result : Promise.resolve({ success: result !== undefined, message: '', result })
}
const sentTo = (path: string) => asked.filter(([one]) => one === path).map(([, sent]) => sent)

beforeEach(() => {
  asked = []
  answers = {
    '/sys/common/getUUID': '77',
    '/application/add': {},
    '/application/edit': {},
    '/application/queryById': null,
  }
  vi.spyOn($http, 'get').mockImplementation(answer as never)
  vi.spyOn($http, 'post').mockImplementation(answer as never)
  vi.spyOn($http, 'request').mockImplementation((({ url, data }: { url: string; data: Values }) =>
    answer(url, data)) as never)
})

const field = (attributeCode: string, more: Partial<FormField> = {}, kind: ControlKind = 'input'): FormField => ({
  id: attributeCode,
  attributeCode,
  showName: attributeCode,
  inputIsEdit: 1,
  dictObjectControlTypeName: kind,
  dictObjectControlTypeId: kind,
  ...more,
})
const script = (inputEventScript: string) => ({ inputEventCondition: 'form', inputEventScript })

const [unsure, again] = [vi.fn(), vi.fn()]
let close = () => {}
afterEach(() => {
  close()
  localStorage.clear()
  vi.clearAllMocks()
  vi.restoreAllMocks()
})

interface Wish {
  fields: FormField[]
  record?: Values
  table?: Partial<TableMeta>
  differences?: SheetDifferences
  frontScript?: string
  /** Of the page. */
  params?: Values
}

function openSheet({ fields, record = {}, table, differences = formComponent, frontScript, params = {} }: Wish) {
  let made!: ReturnType<typeof useSheet> & ReturnType<typeof useSaving>
  const info = {
    tableInfo: { code: 'T', name: '表', ...table },
    formFields: [{ type: '', children: fields }],
    listFields: [],
    elementsConfig: [{ elementId: 'btn-save' as const, elementName: '保存', frontScript }],
  }
  const app = createApp({
    render: () => null,
    setup() {
      const sheet = useSheet({ info, record, view: 'edit' }, differences, () => {}, again)
      made = { ...sheet, ...useSaving(sheet, unsure) }
    },
  })
  app.provide(pageKey, { record: { id: 1, path: '/form', params }, hooks: newHooks() } as unknown as Page)
  app.mount(document.createElement('div'))
  close = () => app.unmount()
  return made
}

const save = { buttonEvent: 'save', text: '' } as const
const pass = { buttonEvent: 'pass', text: '', id: 'b1' } as const

it('a record that arrives late leaves alone what the user has typed', async () => {
  let arrive = (_answer: unknown) => {}
  answers['/application/queryById'] = () => new Promise((resolve) => (arrive = resolve))
  const sheet = openSheet({ fields: [field('name'), field('city')], record: { id: '5' } })
  const opened = sheet.open()
  sheet.typed(sheet.fieldOf('name')!, '新名字')
  arrive({ success: true, result: { id: '5', name: '旧名字', city: '郑州' } })
  await opened
  expect(sheet.values).toMatchObject({ name: '新名字', city: '郑州' })
})

it('without an id there is another try before the save, and a second save changes the same record', async () => {
  answers['/sys/common/getUUID'] = undefined
  const sheet = openSheet({ fields: [field('name'), field('city')], table: { fkSpActivitiModelId: 'm' } })
  await sheet.open()
  sheet.typed(sheet.fieldOf('name')!, '林晓')
  expect(await sheet.handleOk(pass)).toBe(false)
  answers['/sys/common/getUUID'] = '77'
  // The record arrives, its approval doesn't.
  expect(await sheet.handleOk(pass)).toBe(false)
  answers['/application/audit'] = null
  expect(await sheet.handleOk(pass)).toMatchObject({ id: '77', name: '林晓', city: 'setEmptyZor' })
  expect([sentTo('/application/add').length, sentTo('/application/edit').length]).toEqual([1, 1])
})

it('an added record whose answer was lost is found again, and not added twice', async () => {
  const sheet = openSheet({ fields: [field('name')] })
  await sheet.open()
  answers['/application/add'] = () => Promise.reject(undefined)
  await expect(sheet.handleOk(save)).rejects.toBeUndefined()
  answers['/application/queryById'] = { id: '77' }
  expect(await sheet.handleOk(save)).toBeTruthy()
  expect(sentTo('/application/edit')).toHaveLength(1)
})

it('the next record never replaces one whose answer was lost', async () => {
  const first = openSheet({ fields: [field('name')] })
  await first.open()
  first.typed(first.fieldOf('name')!, '林母')
  answers['/application/add'] = answers['/application/queryById'] = () => Promise.reject(undefined)
  await expect(first.handleOk(save)).rejects.toBeUndefined()
  close()

  // The line is back, and the first one has arrived: its text is not the next one's.
  Object.assign(answers, {
    '/application/add': {},
    '/application/queryById': { id: '77' },
    '/sys/common/getUUID': '78',
  })
  await openSheet({ fields: [field('name')] }).open()
  expect(again).toHaveBeenCalledOnce()
  close()
  const next = openSheet({ fields: [field('name')] })
  await next.open()
  expect(next.values.name).toBe('')
  next.typed(next.fieldOf('name')!, '林父')
  expect(await next.handleOk(save)).toMatchObject({ id: '78', name: '林父' })
  expect(sentTo('/application/edit')).toEqual([])

  // What is found to have arrived at once is done.
  close()
  answers['/sys/common/getUUID'] = '79'
  answers['/application/add'] = () => Promise.reject(undefined)
  const last = openSheet({ fields: [field('name')] })
  await last.open()
  expect(await last.handleOk(save)).toMatchObject({ id: '79' })
})

it('after lost answers a record is handed in under the same key, and the page hears of a decision it can’t know', async () => {
  answers['/application/queryById'] = { id: '5', name: '林晓' }
  const sheet = openSheet({ fields: [field('name')], record: { id: '5' }, table: { fkSpActivitiModelId: 'm' } })
  await sheet.open()
  answers['/application/edit'] = () => Promise.reject(undefined)
  await expect(sheet.handleOk(pass)).rejects.toBeUndefined()
  expect(unsure).not.toHaveBeenCalled()
  answers['/application/edit'] = {}
  answers['/application/audit'] = () => Promise.reject(undefined)
  await expect(sheet.handleOk(pass)).rejects.toBeUndefined()
  expect(new Set(sentTo('/application/edit').map((sent) => sent.intention_key)).size).toBe(1)
  expect(unsure).toHaveBeenCalledOnce()
})

it('what was typed stays when a colleague has written the record meanwhile, and goes over theirs', async () => {
  const colleague = { id: '5', name: '林晓', city: '洛阳', version: 2 }
  answers['/application/queryById'] = { ...colleague, city: '郑州', version: 1 }
  const sheet = openSheet({ fields: [field('name'), field('city')], record: { id: '5' } })
  await sheet.open()
  sheet.typed(sheet.fieldOf('name')!, '林小晓')
  Object.assign(answers, { '/application/queryById': colleague, '/application/edit': undefined })
  expect(await sheet.handleOk(save)).toBe(false)
  expect(unsure).toHaveBeenCalledWith()
  expect(sheet.values).toMatchObject({ name: '林小晓', city: '洛阳' })
  answers['/application/edit'] = { ...colleague, version: 3 }
  for (const _try of ['once', 'again']) expect(await sheet.handleOk(save)).toMatchObject({ city: '洛阳' })
  expect(sentTo('/application/edit').map(({ version }) => version)).toEqual([1, 2, 3])
})

it.each([
  ['/check/it', '/check/it', {}],
  ['https://office.test/check', '/application/externalApi', { apiUrl: 'https://office.test/check' }],
])('%s is asked before a save, without marks for what is empty, and can refuse it', async (beforeUrl, path, more) => {
  const sheet = openSheet({ fields: [field('name'), field('city')], table: { beforeUrl } })
  await sheet.open()
  sheet.typed(sheet.fieldOf('name')!, '林晓')
  expect(await sheet.handleOk(save)).toBe(false)
  expect(sentTo(path)).toEqual([{ code: 'T', id: '77', name: '林晓', ...more }])
  expect(sentTo('/application/add')).toEqual([])
})

it('a draft may have gaps, what is handed in may not', async () => {
  const needed = [field('name', { inputIsRequired: 1 })]
  const draft = openSheet({ fields: needed, table: { fkSpActivitiModelId: 'm' } })
  await draft.open()
  expect([await draft.handleOk(pass), !!(await draft.handleOk(save))]).toEqual([false, true])
})

it('a save script that names what is missing stops the save, and so does one that fails', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  for (const frontScript of ["return requireOption('name')", 'throw 1']) {
    const sheet = openSheet({ fields: [field('name')], differences: feedback, frontScript })
    await sheet.open()
    expect(await sheet.handleOk(save)).toBe(false)
    close()
  }
  expect(sentTo('/application/add')).toEqual([])
})

it('scripts that set off each other come to an end, and one that fails disturbs nobody', async () => {
  const told = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const more = (from: string, to: string) => script(`setValue('${to}', Number(getFromValue('${from}').${from}) + 1)`)
  const sheet = openSheet({
    fields: [field('a', more('a', 'b')), field('b', more('b', 'a')), field('c', script('nothing()'))],
  })
  await sheet.open()
  sheet.typed(sheet.fieldOf('c')!, '1')
  sheet.typed(sheet.fieldOf('a')!, '1')
  await vi.waitFor(
    () => expect(told.mock.calls.flat()).toContain('Scripts of the form set off each other without an end:'),
    10_000,
  )
  expect(Number(sheet.values.a)).toBeLessThan(30)
  expect(sheet.values.c).toBe('1')
})

it('scripts fill in what depends on a field once the user changes it, and nothing when a stored record is opened', async () => {
  const fields = () => [field('from', script("setValue('to', getFromValue('from').from + ' + 3')")), field('to')]
  const table = { fontScript: "setValue('to', 'table')" }
  for (const to of ['own', '']) {
    answers['/application/queryById'] = { id: '5', from: '1', to }
    const sheet = openSheet({ fields: fields(), record: { id: '5' }, table })
    await sheet.open()
    await new Promise((done) => setTimeout(done, 200))
    expect([sheet.values.to, sheet.form.changed.value]).toEqual([to, false])
    sheet.typed(sheet.fieldOf('from')!, '2')
    await vi.waitFor(() => expect(sheet.values.to).toBe('2 + 3'))
    close()
    localStorage.clear()
  }
  const added = openSheet({ fields: fields(), record: { from: '1' } })
  await added.open()
  await vi.waitFor(() => expect(added.values.to).toBe('1 + 3'))
})

it('a picker of colleagues follows the office, begins with the user, and keeps whom the record names', async () => {
  localStorage.setItem('login_user_info', JSON.stringify({ id: 'me', staffId: 's1', officeId: 'o1' }))
  const colleagues = [
    { id: 's1', name: '我' },
    { id: 's2', name: '同事' },
  ]
  for (const office of ['o1', 'o2']) answers[`/staff/findStaffByOfficeForSelect?office=${office}`] = colleagues
  const staff = {
    dictObjectElementValueTypeId: 'interface' as const,
    inputValueRange: 'id',
    interfaceUrl: '/staff/findStaffByOfficeForSelect?office={office}',
  }
  const fields = [field('office'), field('leader', staff, 'select')]
  const added = openSheet({ fields, record: { office: 'o1' } })
  await added.open()
  expect(added.values.leader).toBe('s1')
  close()

  answers['/application/queryById'] = { id: '5', office: 'o2', leader: 's9', leader_name: '已离职的人' }
  const stored = openSheet({ fields, record: { id: '5' } })
  await stored.open()
  expect(stored.values.leader).toBe('s9')
  expect(stored.dictData.leader!.map(({ text }) => text)).toEqual(['我', '同事', '已离职的人'])
})

it('choices that did not arrive are asked for again', async () => {
  answers['/dict/dictDictionary/findDict'] = undefined
  const sheet = openSheet({
    fields: [field('city', { dictObjectElementValueTypeId: 'dict', inputValueRange: 'value' }, 'select')],
  })
  await sheet.open()
  answers['/dict/dictDictionary/findDict'] = [{ id: 'Z', value: 'Z', name: '郑州' }]
  sheet.missingChoices.get('city')!()
  await vi.waitFor(() => expect(sheet.values.city).toBe('Z'))
  expect(sheet.missingChoices.size).toBe(0)
})

it('begins with what its page was opened with, but for dates and what nobody sees', async () => {
  const kinds = ['input', 'textarea', 'date', 'hidden'] as const
  const fields = kinds.map((kind) => field(kind, { inputDefaultValue: kind === 'date' ? 0 : 'own' }, kind))
  const sheet = openSheet({ fields, params: { input: '甲', textarea: 0, date: '2020-01-01', hidden: '乙' } })
  await sheet.open()
  expect(sheet.values).toMatchObject({ input: '甲', textarea: 'own', hidden: 'own' })
  expect(sheet.values.date).not.toBe('2020-01-01')
})

it('tells the script of a child table once its rows have been read', async () => {
  const rows = field('', { id: 'rows', inputValueAddress: 'C', ...script("setValue('note', 'read')") }, 'children')
  answers['/application/getTableInfo'] = { tableInfo: {}, formFields: [], listFields: [] }
  answers['/application/pageList'] = { records: [] }
  const sheet = openSheet({ fields: [rows, field('note')] })
  await sheet.open()
  await vi.waitFor(() => expect(sheet.values.note).toBe('read'))
})

it('a choice asks for those that hang on it, and a hidden field asks for nothing', async () => {
  const cities: Record<string, object[]> = {
    '': [
      { id: 'H', value: 'H', name: '河南' },
      { id: 'S', value: 'S', name: '山东' },
    ],
  }
  cities.H = [{ id: 'Z', value: 'Z', name: '郑州' }]
  cities.S = [
    { id: 'J', value: 'J', name: '济南' },
    { id: 'Q', value: 'Q', name: '青岛' },
  ]
  answers['/dict/dictDictionary/findDict'] = ({ parentId = '' }: { parentId?: string }) => cities[parentId]
  const fromDict = {
    dictObjectElementValueTypeId: 'dict' as const,
    inputValueAddress: 'places',
    inputValueRange: 'value',
  }
  const sheet = openSheet({
    fields: [
      field('province', { ...fromDict, ...script("hiddenOrShowFromValue('school', 'hidden')") }, 'select'),
      field('city', { ...fromDict, inputLinkCode: 'province' }, 'select'),
      field('school', { inputIsRequired: 1 }),
    ],
  })
  await sheet.open()
  sheet.typed(sheet.fieldOf('province')!, 'H')
  // The only one there is needs no choosing.
  await vi.waitFor(() => expect(sheet.values.city).toBe('Z'))
  sheet.typed(sheet.fieldOf('province')!, 'S')
  await vi.waitFor(() => expect(sheet.values.city).toBe(''))
  await vi.waitFor(() => expect(sheet.fieldOf('school')!.dictObjectControlTypeName).toBe('hidden'))
  expect(await sheet.handleOk(save)).toMatchObject({ province: 'S', city: 'setEmptyZor' })
})
