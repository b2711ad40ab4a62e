import DOMPurify from 'dompurify'
import { $config } from '../config'

/**
 * HTML that others have written, made safe to show. What is not on these lists falls away; its text stays.
 * Classes and ids are not on them: the app's own would give an outside text the looks of a dialog.
 */
const tags =
  'a b blockquote br code del div em font h1 h2 h3 h4 h5 h6 hr i img li ol p pre s small span strike strong sub sup ' +
  'table tbody td tfoot th thead tr u ul audio source video'
const attributes = 'align alt color colspan href poster rowspan src start style width'
const styles = 'color background-color font-size font-style font-weight text-align text-decoration text-indent'.split(
  ' ',
)

const keepStyles = ({ style }: HTMLElement) =>
  styles.flatMap((name) => (style.getPropertyValue(name) ? `${name}:${style.getPropertyValue(name)}` : [])).join(';')

/** Editors write addresses of uploaded pictures without the host. */
const onFileHost = (address: string) =>
  /^([a-z][a-z+.-]*:|\/\/)/i.test(address)
    ? address
    : $config.fileHost.replace(/\/$/, '') + address.replace(/^\/?/, '/')

const purifier = DOMPurify()
purifier.addHook('afterSanitizeAttributes', (element) => {
  const node = element as HTMLElement
  if (node.hasAttribute('style')) node.setAttribute('style', keepStyles(node))
  for (const name of ['src', 'poster']) {
    const address = node.getAttribute(name)
    if (address) node.setAttribute(name, onFileHost(address))
  }
  const href = node.getAttribute('href')
  if (href && !/^(https?:\/\/|tel:)/i.test(href)) node.removeAttribute('href')
  if (node.tagName === 'IMG') node.setAttribute('loading', 'lazy')
  // Tables and their cells find the width that a phone has.
  else node.removeAttribute('width')
  if (/^(VIDEO|AUDIO)$/.test(node.tagName)) {
    node.toggleAttribute('controls', true)
    node.toggleAttribute('playsinline', true)
    node.setAttribute('preload', 'metadata')
  }
})

const link = /(?:https?:\/\/|www\.)[\w@-]+(?:\.\w[\w:-]+)+(?:\/[\w()~#&\-=?+%/.]+)?/g

/** Turns addresses in the text into links. */
function markLinks(content: DocumentFragment) {
  const texts = document.createTreeWalker(content, NodeFilter.SHOW_TEXT)
  const found: Text[] = []
  while (texts.nextNode()) if (!texts.currentNode.parentElement?.closest('a')) found.push(texts.currentNode as Text)
  for (const node of found) {
    for (const { index, 0: address } of [...node.data.matchAll(link)].reverse()) {
      const anchor = document.createElement('a')
      anchor.href = address.startsWith('www.') ? `http://${address}` : address
      anchor.textContent = address
      node.splitText(index + address.length)
      node.splitText(index).replaceWith(anchor)
    }
  }
}

const allowed = {
  ALLOWED_TAGS: tags.split(' '),
  ALLOWED_ATTR: attributes.split(' '),
  ALLOW_DATA_ATTR: false,
  ALLOW_ARIA_ATTR: false,
}

/** "?from=app&region=CN" in a text would be read as "?from=app®ion=CN". */
const keepAddresses = (html: string) => html.replace(/&(?=\w+=)/g, '&amp;')

export function cleanHtml(html: string, { links = false } = {}) {
  const content = purifier.sanitize(keepAddresses(html), { ...allowed, RETURN_DOM_FRAGMENT: true })
  if (links && content) markLinks(content)
  return content ?? ''
}
