import { closePage, openForResult, topPage } from '@/platform/pageStack'

const dialogPage = '/components/rudMarkdownPopup/index'

export interface DialogTexts {
  content: string
  confirmText: string
  cancelText: string
  /** False hides the cancel button. */
  confirmState: boolean
}

/** Shows Markdown in the dialog page, in place of a dialog that is open already, and runs what the user chooses. */
export async function markdownPopup(
  content = '',
  onConfirm = () => {},
  onCancel = () => {},
  hideCancel = false,
  confirmText = '确定',
  cancelText = '取消',
) {
  const top = topPage()
  if (top?.path === dialogPage) closePage(top)
  const params: DialogTexts = { content, confirmText, cancelText, confirmState: !hideCancel }
  const choice = await openForResult<'confirm' | 'cancel'>(dialogPage, { params: { ...params } })
  if (choice === 'confirm') onConfirm()
  if (choice === 'cancel') onCancel()
}
