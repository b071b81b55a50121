/** The first match counts. The order matters, because most browsers also name others with which they are compatible. */
const browsers: [name: string, pattern: RegExp][] = [
  ['Electron', /Electron\/([\d.]+)/],
  ['Microsoft Edge', /Edg(?:e|A|iOS)?\/([\d.]+)/],
  ['Opera', /(?:OPR|OPT|Opera)\/([\d.]+)/],
  ['Samsung Internet for Android', /SamsungBrowser\/([\d.]+)/],
  ['Firefox', /(?:Firefox|FxiOS)\/([\d.]+)/],
  ['Chrome', /(?:Chrome|Chromium|CriOS)\/([\d.]+)/],
  ['Safari', /Version\/([\d.]+).*Safari\//],
  ['Safari', /AppleWebKit/],
]

/** Returns the name and version of the browser, or an empty record if they are unknown. */
export function parseBrowser(userAgent: string): { name?: string; version?: string } {
  for (const [name, pattern] of browsers) {
    const match = pattern.exec(userAgent)
    if (match) return { name, version: match[1] }
  }
  return {}
}
