/** Another app as the button path of a card, opened in its own way on both kinds of phones. */
export const otherApp = (scheme: string, androidPkg: string, more = {}) =>
  JSON.stringify({
    iosScheme: scheme,
    androidScheme: scheme,
    androidPkg,
    androidMarketUrl: `market://details?id=${androidPkg}`,
    tencentStore: `https://a.app.qq.com/o/simple.jsp?pkgname=${androidPkg}`,
    ...more,
  })
