import { readAgent } from './agent'
import { onKeyboardHeight } from './device'

/** A long text is one field: what matters of it is the line that was tapped. */
function typedIn() {
  const field = document.activeElement
  const { focusNode } = getSelection() ?? {}
  const line = focusNode instanceof Element ? focusNode : focusNode?.parentElement
  return field?.matches('[contenteditable=true]') && line && field.contains(line) ? line : field
}

/**
 * iPhones lay the keyboard over the page and push the page up, where others make it smaller. Here the app's frame ends
 * above the keyboard too, so that bottom bars and sheets stay in sight.
 */
export function stayAboveKeyboard() {
  if (readAgent(navigator.userAgent).platform !== 'ios') return
  const { style } = document.documentElement
  onKeyboardHeight((height) => {
    style.setProperty('--keyboard', `${height}px`)
    // The keyboard covers the line at the phone's lower edge.
    if (height) style.setProperty('--home-bar', '0px')
    else style.removeProperty('--home-bar')
    scrollTo(0, 0)
    if (height) typedIn()?.scrollIntoView({ block: 'nearest' })
  })
}
