/** Not where the path holds a file name with an extension; the query and the fragment stay. */
export function addTrailingSlash(address: string): string {
  const [, origin = '', path = '', rest = ''] = /^([a-z]+:\/\/[^/?#]*)?([^?#]*)(.*)$/i.exec(address) ?? []
  return /\/$|\.[^.]+$/.test(path) ? address : `${origin}${path}/${rest}`
}
