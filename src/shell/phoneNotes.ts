/*
 * Connects events of the phone to the screen. A tapped push opens the message tab on every
 * platform. On Android a banner also explains a permission while the system asks for it, and
 * another one shows a push that arrives. The banner code is imported on demand, at the first such
 * event.
 */
import { deviceId, systemInfo } from '@/platform/device'
import { onPermissionRequest } from '@/platform/permissions'
import { onPush } from '@/platform/push'
import { $Router } from '@/services'

interface Banner {
  getStatus(): 'active' | 'close'
  hide(): void
  animationHide(): void
}

const notes: [RegExp, string, string][] = [
  [/ACCESS_(COARSE|FINE)_LOCATION/, '定位权限使用说明', '用于快速定位到当前地点'],
  [/WRITE_EXTERNAL_STORAGE/, '照片文件权限使用说明', '用于上传头像，反馈工作、建议'],
  [/CAMERA/, '相机权限使用说明', '用于拍摄头像，反馈工作、建议'],
  [/CALL_PHONE/, '拨打电话权限使用说明', '用于联系客服反馈问题等'],
]
const untilAnswered = 900_000

function permissionNote(permissions: string[]) {
  // The order of the table decides: a request for camera and storage together shows the storage
  // note. Without a match both texts are empty.
  const [, title = '', content = ''] = notes.find(([name]) => permissions.some((asked) => name.test(asked))) ?? []
  return { title, content }
}

const openMessages = () => $Router.push({ name: 'tabMessage' })
const banner = () => import('@/platform/messageBanner')

/** Explains a permission while the phone asks for it, and shows messages that arrive. */
export function listenToPhone() {
  onPush('click', openMessages)
  if (systemInfo().platform !== 'android') return

  // Kept as a promise, so that an answer given while the banner code still loads hides the note as
  // soon as it exists.
  let asking: Promise<Banner> | undefined
  onPermissionRequest({
    asked: (permissions) => {
      asking = banner().then((m) => m.showNativeMessage(permissionNote(permissions), undefined, untilAnswered))
    },
    answered: () => void asking?.then((note) => note.animationHide()),
  })

  let last: Banner | undefined
  onPush('receive', async (message) => {
    if (message.device_id === deviceId()) return
    const previous = last
    const { showNativeMessage } = await banner()
    last = showNativeMessage(message, ({ type }) => type === 'click' && openMessages())
    // The new banner is already up when the old one goes 300 ms later; one that has closed by
    // itself is left alone.
    if (previous?.getStatus() === 'active') setTimeout(() => previous.hide(), 300)
  })
}
