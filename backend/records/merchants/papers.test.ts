/*
 * Sends merchant applications to a started backend and looks on disk for which uploaded pictures
 * are left. The first test swaps pictures by applying again and then closes the account. The
 * second checks which addresses of such a picture are refused, and how it is served.
 */
import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { earn, takeBackEarning } from '../../core/movements'
import { closeAccount, people, startBackend } from '../../testing'
import { addressesOf } from '../files/addresses'
import { storedAt } from '../files/files'

const { newcomer, talent } = people
let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

/**
 * Writes the bytes itself at the place that storedAt gives for the address, so that existsSync can
 * look there later.
 */
async function upload(who: typeof newcomer, part: string, tableName = 'file_rwsjrzb') {
  const target = { attributionId: who.id + part, tableName, firstPath: '', secondPath: '', fileName: 'a.png' }
  const { fileSrc } = (await backend.call(who, 'POST /sys/file/uploadQiNiu', target)).result
  mkdirSync(dirname(storedAt(fileSrc)), { recursive: true })
  writeFileSync(storedAt(fileSrc), 'GIF89a')
  return fileSrc
}
const shown = (file: string) => `/files/${file}-original.jpg.jpg`

const apply = async (front: string, back: string) => {
  const papers = { entry_type: 0, name: '赵小满', contact_number: newcomer.phone, id_number: '410105199403160012' }
  const pictures = { id_number_front_url: shown(front), id_number_contrary_url: shown(back) }
  const sent = { ...papers, ...pictures, code: 'RWSJRZB', id: newcomer.id } as const
  expect(await backend.call(newcomer, 'POST /task/merchant/info/add', sent)).toMatchObject({ success: true })
}

test('photos of papers end with their account, or when others take their place, and nothing else does', async () => {
  const [front, sharper, back, unsent] = [
    await upload(newcomer, 'front'),
    await upload(newcomer, 'front'),
    await upload(newcomer, 'uploadSide'),
    await upload(newcomer, 'licenseWupUpload'),
  ]
  // These must outlive everything below: the applicant's own picture of another part, their file
  // of another table, and a paper of somebody else.
  const others = [
    await upload(newcomer, 'avatar'),
    await upload(newcomer, '1', 'file_rwfkb'),
    await upload(talent, 'front'),
  ]
  const there = () => [front, sharper, back, unsent, ...others].map((file) => existsSync(storedAt(file)))

  await apply(front, back)
  await apply(sharper, back)
  // Only front has left the entry: back is in both applications, and unsent was never in one.
  expect(there()).toEqual([false, true, true, true, true, true, true])
  // Anybody's address can be typed.
  await apply(others[1]!, others[2]!)
  // The entry before this one named no papers of the applicant, so nothing more goes; sharper and
  // back went when it replaced them.
  await apply(sharper, others[0]!)
  expect(there()).toEqual([false, false, false, true, true, true, true])

  // Pay that thaws only in 2099 keeps the account from closing, and a refused closing must leave
  // even the unsent paper.
  earn({ key: 'pay', cents: 100, user: newcomer.id, by: 'team', thawTime: '2099-01-01 00:00:00' })
  expect(() => closeAccount(newcomer)).toThrow('未到账')
  expect(there()[3]).toBe(true)
  takeBackEarning({ key: 'pay', by: 'team' })
  closeAccount(newcomer)
  expect(there()).toEqual([false, false, false, false, true, true, true])
})

test('papers are shown nowhere else, or work that was paid would end with them', async () => {
  const paper = await upload(newcomer, 'front')
  // Each spelling leads to the same directory, as %70 is "p", so comparing the plain text would
  // miss it.
  for (const way of [
    '/papers/',
    '//papers/',
    '/./papers/',
    '/%70apers/',
    '%2Fpapers/',
    '/a/../papers/',
    '/a%2Fb/%2e%2E/papers/',
  ])
    expect(() => addressesOf(shown(paper).replace('/papers/', way), 1)).toThrow('重新上传')
  const answer = await fetch(`${backend.url}${shown(paper)}`)
  expect(answer.headers.get('Cache-Control')).toContain('private')
})
