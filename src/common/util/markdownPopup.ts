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
  const texts: DialogTexts = { content, confirmText, cancelText, confirmState: !hideCancel }
  // Beside the parameters, which anybody could write into an address.
  const choice = await openForResult<'confirm' | 'cancel'>(dialogPage, { extra: { texts } })
  if (choice === 'confirm') onConfirm()
  if (choice === 'cancel') onCancel()
}
