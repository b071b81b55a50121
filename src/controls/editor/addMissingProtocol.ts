/** Users often enter a URL without its protocol. Such a link would point to a page of this application. */
export function addMissingProtocol(url: string, protocols: readonly string[]): string {
  const trimmed = url.trim()
  const isComplete = protocols.some((protocol) => trimmed.toLowerCase().startsWith(`${protocol}:`))
  return isComplete ? trimmed : `http://${trimmed}`
}
