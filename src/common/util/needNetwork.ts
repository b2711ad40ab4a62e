import { networkType } from '@/platform/device'
import { showModal } from '@/platform/overlay'

/** Whether the phone has a network. Without one, its user is told where to look. */
export function needNetwork() {
  if (networkType() !== 'none') return true
  void showModal({
    title: '网络链接失败',
    content: '检测到网络权限可能设置为关闭，您可以在“设置”中检查无线数据及蜂窝移动网络',
    showCancel: false,
  })
  return false
}
