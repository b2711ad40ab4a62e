/*
 * Checks where a button leads by its type and path, with one id for the whole table. Some paths
 * fit two kinds, so the rows also fix the order in which targetOf tries them.
 */
import { expect, test } from 'vitest'
import { targetOf } from './target'

const page = (address: string) => ({ kind: 'page', address })
const tab = (address: string) => ({ kind: 'tab', address })
const app = { type: 1, androidPkg: 'com.shop' }

// The bare message/index path is a popup, but the same path with a query is a tab, because popups
// are matched exactly.
test.each([
  ['4', 'pages/gift?_envVersion=trial&from=card', { kind: 'miniProgram', path: '/pages/gift', _envVersion: 'trial' }],
  ['4', '/pages/tabBar/mineIndex', { kind: 'miniProgram', path: '/pages/tabBar/mineIndex', _envVersion: undefined }],
  ['', JSON.stringify(app), { kind: 'app', app }],
  ['3', '/pages/tabBar/message/index', { kind: 'popup' }],
  ['', '/pages_message/feedbackDetails', { kind: 'popup' }],
  ['', '/pages/tabBar/message/index?from=card', tab('/pages/tabBar/message/index?from=card')],
  ['', '/pages/tabBar/bossIndex', tab('/pages/tabBar/bossIndex')],
  ['', '/pages_function/office/assetAnalysis/toolbox', { kind: 'app', app: { androidPkg: 'com.tencent.wework' } }],
  ['', 'https://example.com/a?b=/pages', { kind: 'outside', address: 'https://example.com/a?b=/pages' }],
  ['', '/pages_mine/school/index', page('/pages_mine/school/index?_id=7')],
  ['', '/pages_mine/school/index?tab=2', page('/pages_mine/school/index?tab=2&_id=7')],
  ['', '', page('?_id=7')],
])('a button of type "%s" with the path %s', (button_type, button_path, target) => {
  // The match is partial, so the schemes and store addresses of enterprise WeChat need not be
  // listed.
  expect(targetOf({ id: '7', button_type, button_path })).toMatchObject(target)
})
