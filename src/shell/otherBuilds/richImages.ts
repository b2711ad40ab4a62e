const isAbsolute = (address: string) => /^(https?:|data:|\/\/)/i.test(address)

function sourceOf(tag: string, host: string) {
  const [, quoted = ''] = /\ssrc\s*=\s*("[^"]*"|'[^']*')/i.exec(tag) ?? []
  const source = quoted.slice(1, -1).trim()
  const address = isAbsolute(source) ? source : `${host.replace(/\/$/, '')}/${source.replace(/^\//, '')}`
  return source && ` src="${address.replaceAll('"', '&quot;')}" alt=""`
}

const fitted = 'max-width:100%;height:auto;display:inline-block;margin:0.1rem auto;'

/**
 * Makes a rich-text editor's HTML fit a phone: nothing is wider than the screen, and pictures with
 * relative addresses are found on the host. The result is still text from outside.
 */
export const fitRichText = (html: string, host: string) =>
  html
    .replace(/\sstyle="[^"]*"/gi, (style) => style.replace(/(["; ])width:[^;"]*/gi, '$1max-width:100%'))
    .replace(/<br\s*\/>/gi, '')
    .replace(/<img\b[^>]*>/gi, (tag) => `<img${sourceOf(tag, host)} style="${fitted}">`)
