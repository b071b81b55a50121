/** Adds a slash to the path of a URL, before the query and the hash. A path with a file extension stays unchanged. */
export function addTrailingSlash(url: string): string {
  const [, origin = '', path = '', queryAndHash = ''] = /^([a-z]+:\/\/[^/?#]*)?([^?#]*)(.*)$/i.exec(url) ?? []
  return /\/$|\.[^.]+$/.test(path) ? url : `${origin}${path}/${queryAndHash}`
}
