/** Most browsers also name those that they are compatible with: the first that fits is meant. */
const browsers: [string, RegExp][] = [
  ['Electron', /Electron\/([\d.]+)/],
  ['Microsoft Edge', /Edg(?:e|A|iOS)?\/([\d.]+)/],
  ['Opera', /(?:OPR|OPT|Opera)\/([\d.]+)/],
  ['Samsung Internet for Android', /SamsungBrowser\/([\d.]+)/],
  ['Firefox', /(?:Firefox|FxiOS)\/([\d.]+)/],
  ['Chrome', /(?:Chrome|Chromium|CriOS)\/([\d.]+)/],
  ['Safari', /Version\/([\d.]+).*Safari\//],
  ['Safari', /AppleWebKit/],
]

/** The browser's name and version, as its user agent tells them. */
export function parseBrowser(userAgent: string): { name?: string; version?: string } {
  for (const [name, pattern] of browsers) {
    const found = pattern.exec(userAgent)
    if (found) return { name, version: found[1] }
  }
  return {}
}
