import { setClipboard } from './device'
import { facility } from './facility'
import { saveToAlbum, type LocalFile } from './localFiles'
import { openSheet, showToast } from './overlay'
import { cancelled, type PhoneError } from './phoneError'

export interface MiniProgram {
  id: string
  path: string
  /** 0 the released version, 1 under development, 2 on trial. */
  type?: number
}

export interface ShareContent {
  provider?: 'weixin' | 'qq'
  /** A chat, or the timeline that all friends see. */
  scene?: 'WXSceneSession' | 'WXSceneTimeline'
  /** A link card, or a card that opens a page of a mini program. */
  type?: 'web' | 'miniProgram'
  title: string
  summary?: string
  href?: string
  imageUrl?: string
  miniProgram?: MiniProgram & { webUrl?: string }
}

export interface ShareService {
  id: 'weixin'
  launchMiniProgram(program: MiniProgram): Promise<void>
}

export interface Sharing {
  /** Hands a picture to another app. Rejects like `share`. */
  sharePicture(picture: LocalFile): Promise<void>
  /** Rejects when it failed, and with `cancelled` when the user thought better of it. */
  share(content: ShareContent): Promise<void>
  shareServices(): Promise<ShareService[]>
}

/** What people call the mini programs, by their ids. */
export const miniProgramNames: Record<string, string> = {}
const nameOf = (program?: MiniProgram) => miniProgramNames[program?.id ?? ''] ?? '微信小程序'

const leaveSheet = () => import('./overlays/LeaveSheet.vue')

/** The browser can't hand it to WeChat, so a sheet names what would have opened there. */
async function showTarget(target: { kind: 'miniProgram' | 'card'; name: string; detail?: string }) {
  if (!(await openSheet<boolean>(leaveSheet, target))) throw cancelled()
}

/** False where the browser can't, or says so only when it is asked, as those inside other apps do. */
const handOn = async (content: ShareData) =>
  'share' in navigator &&
  navigator.share(content).then(
    () => true,
    (error: Error) => {
      if (error.name === 'AbortError') throw cancelled()
      return false
    },
  )

/**
 * Whoever gets a link opens it elsewhere, so it names its host. People type it without "https://", or paste all that
 * another app has copied for them, in which the address stands among other words, or a mere code to search for.
 */
function addressIn(text: string) {
  if (text.startsWith('/')) return location.origin + text
  if (/^[\w-]+(\.[\w-]+)+([/:?#]|$)/.test(text) && !/\s/.test(text)) return `https://${text}`
  return /https?:\/\/[^\s，。；！、《》【】“”]+/i.exec(text)?.[0]
}

async function shareLink({ title, summary, href = '' }: ShareContent) {
  const given = href.trim()
  const url = addressIn(given)
  if (await handOn(url ? { title, text: summary, url } : { title, text: given || summary })) return
  await setClipboard(`${title}\n${url ?? given}`).catch((refusal: PhoneError) => {
    if (!refusal.cancelled) showToast({ title: '这里不能分享，请到手机浏览器中打开', duration: 2000 })
    throw cancelled()
  })
  showToast({ title: '链接已复制，去粘贴给好友吧', duration: 2000 })
}

/** A browser that can't hand on files saves the picture, to be sent from the album. */
async function giveFile({ path, file }: LocalFile) {
  if (navigator.canShare?.({ files: [file] }) && (await handOn({ files: [file] }))) return
  if (await saveToAlbum([path])) showToast({ title: '图片已保存，去发送给好友吧', duration: 2000 })
}

const browser: Sharing = {
  sharePicture: giveFile,
  share: (content) =>
    content.type === 'miniProgram'
      ? showTarget({ kind: 'card', name: content.title, detail: nameOf(content.miniProgram) })
      : shareLink(content),

  shareServices: async () => [
    { id: 'weixin', launchMiniProgram: (program) => showTarget({ kind: 'miniProgram', name: nameOf(program) }) },
  ],
}

export const { share, sharePicture, shareServices, provide: provideSharing } = facility(browser)
