/** Whether an address leads to the main back end and nowhere else, whatever dots and slashes it holds. */
export function isMainPath(address: string) {
  if (!/^\/[^/]/.test(address) || /:\/\/|\\|tarvoPartner\/|qelapi\//.test(address)) return false
  return new URL(`/main${address}`, 'http://main').pathname.startsWith('/main/')
}
