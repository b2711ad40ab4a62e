/*
 * Decides how a piece of sample work looks in each state and names the first thing missing before
 * it can be handed in. States and platforms are turned into numbers before the lookup, so codes
 * may also come as text.
 */
import { videoPlatform, type PlatformCode } from '@contract/distribution/platforms'
import { sampleWorkStates as states, type SampleWork, type SampleWorkState } from '@contract/distribution/samples'

interface Look {
  /** The button that hands the video in. */
  submit?: string
  /** What stands there instead. */
  label?: string
  /** What the reason is about. */
  reason?: string
  isSettled?: boolean
}

const settled: Look = { label: '已结算', isSettled: true }
/**
 * The full Record makes the type check fail when a new state has no look.
 */
const looks: Record<SampleWorkState, Look> = {
  [states.open]: { submit: '确认反馈' },
  [states.handedIn]: { label: '已反馈' },
  [states.returned]: { submit: '再次提交', reason: '未通过' },
  [states.settled]: settled,
  [states.settledToo]: settled,
  [states.failed]: { label: '反馈失败', reason: '失败' },
}
/**
 * An unknown status gives an empty look, with neither button nor label.
 */
export const workLook = (status: unknown): Look => looks[Number(status) as SampleWorkState] ?? {}

const accounts: Record<PlatformCode, string> = { 1: '抖音账号', 2: '微信视频账号', 3: '小红书账号', 4: '快手账号' }

/** What keeps the work from being handed in. */
export const lackOf = (work: SampleWork, video: string, promised: boolean) =>
  (!video && '请上传带货视频!') ||
  (!work.platform_account && `请输入${accounts[Number(work.platform) as PlatformCode] ?? '平台账号'}!`) ||
  (!work.product_name && '请输入视频商品名称!') ||
  (!promised && '请勾选已承诺授权!') ||
  ''

/**
 * Platform 2 gets a wording of its own here; an unknown platform gives empty text.
 */
export const accountLabel = ({ platform }: Pick<SampleWork, 'platform'>) => {
  const found = videoPlatform(platform)
  return found?.code === 2 ? '微信视频号' : (found?.account ?? '')
}
