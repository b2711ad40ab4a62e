/*
 * Checks how the user is sent to another app, its store or a WeChat mini program. Device, overlay
 * and share are mocked, so the tests see which address or mini program is asked for and nothing
 * really opens. Storage is the real module, through which one test provides the signed-in user.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { isAppInstalled, leaveTo, openUrl, systemInfo, type SystemInfo } from '@/platform/device'
import { showModal, showToast } from '@/platform/overlay'
import { shareServices } from '@/platform/share'
import { storage } from '@/platform/storage'
import { $config } from '../config'
import { USER_INFO } from '../service/sessionKeys'
import { launchWeChatMiniProgram, navigateToMiniProgram, openAppOrStore } from './otherApps'

// Vitest lifts these calls above the imports. Without a factory, the functions of each module
// become mocks that return undefined until a test gives them an answer.
vi.mock('@/platform/device')
vi.mock('@/platform/overlay')
vi.mock('@/platform/share')

const launchMiniProgram = vi.fn()

beforeEach(() => {
  // Also drops answers that an earlier test set or left queued, so the defaults have to be given
  // again after it.
  vi.resetAllMocks()
  launchMiniProgram.mockResolvedValue(undefined)
  vi.mocked(shareServices).mockResolvedValue([{ id: 'weixin', launchMiniProgram }])
  vi.mocked(openUrl).mockReturnValue(true)
})

/**
 * Each address is different, so the one that opens tells which field was chosen.
 */
const app = {
  iosScheme: 'shop://ios',
  iosStoreUrl: 'https://store/ios',
  androidPkg: 'com.shop',
  androidScheme: 'shop://android',
  androidMarketUrl: 'https://store/market',
  tencentStore: 'https://store/tencent',
}

test.each([
  ['ios', 'Apple', true, 'shop://ios'],
  ['ios', 'Apple', false, 'https://store/ios'],
  ['android', 'vivo', true, 'shop://android'],
  ['android', 'vivo', false, 'https://store/market'],
  ['android', 'xiaomi', false, 'https://store/tencent'],
] as const)('on %s by %s, installed: %s, %s opens', async (platform, brand, installed, address) => {
  vi.mocked(systemInfo).mockReturnValue({ platform, brand } as SystemInfo)
  // Answers yes only when asked with the field that belongs to the platform; asking by the other
  // one looks like a missing app.
  vi.mocked(isAppInstalled).mockImplementation(
    ({ iosScheme, androidPkg }) =>
      installed && (platform === 'ios' ? iosScheme === app.iosScheme : androidPkg === app.androidPkg),
  )
  // Each of the two mocks refuses once and then agrees, so the same setup serves the installed and
  // the missing app.
  vi.mocked(showModal).mockResolvedValueOnce({ confirm: false }).mockResolvedValue({ confirm: true })
  // The first time the user turns back on the way.
  vi.mocked(leaveTo).mockResolvedValueOnce(false).mockResolvedValue(true)
  expect(await openAppOrStore(app)).toBe(false)
  expect(openUrl).not.toHaveBeenCalled()
  // True means that the app itself was opened; going to a store still gives false.
  expect(await openAppOrStore(app)).toBe(installed)
  expect(installed ? leaveTo : openUrl).toHaveBeenLastCalledWith(address)
})

test('the goods shop is the mini program that opens by itself', async () => {
  await launchWeChatMiniProgram()
  expect(launchMiniProgram).toHaveBeenCalledWith({
    id: $config.goodsShopMiniProgramId,
    path: 'pages/index/index',
    type: 0,
  })
  // With no share service there is no WeChat to launch, and the user gets a toast.
  vi.mocked(shareServices).mockResolvedValue([])
  await launchWeChatMiniProgram()
  expect(showToast).toHaveBeenCalledWith({ title: '当前环境不支持微信操作!' })
})

test('a page of a mini program learns who sends the user', async () => {
  storage.set(USER_INFO, { staffId: '7' })
  await navigateToMiniProgram({ appId: 'a', path: 'pages/x', _envVersion: 'trial' })
  await navigateToMiniProgram({ appId: 'a', path: '/pages/x?id=1' })
  // The staff id 7 is added as `d`, after `?` or, where the path has a query already, after `&`. A
  // missing leading slash is supplied. 'trial' becomes type 2, and no version type 0.
  expect(launchMiniProgram.mock.calls).toEqual([
    [{ id: 'a', path: '/pages/x?d=7', type: 2 }],
    [{ id: 'a', path: '/pages/x?id=1&d=7', type: 0 }],
  ])
})

test('a launch ends with one outcome, told once', async () => {
  const told: string[] = []
  const callbacks = {
    success: () => void told.push('success'),
    fail: ({ errMsg }: { errMsg: string }) => void told.push(errMsg),
    complete: () => void told.push('complete'),
  }
  await navigateToMiniProgram({ appId: 'a', path: 'x', ...callbacks })
  await navigateToMiniProgram({ appId: '', path: 'x', ...callbacks })
  vi.mocked(shareServices).mockRejectedValue(new Error('no service'))
  await navigateToMiniProgram({ appId: 'a', path: 'x', ...callbacks })
  // Three launches: one succeeds, one lacks its id, one finds no service. `complete` follows the
  // outcome each time, and no failure rejects, or the awaits above would end the test.
  expect(told).toEqual(['success', 'complete', '缺少 appId 参数', 'complete', '未检测到微信，请先安装微信', 'complete'])
})
