/**
 * Adds "http://" to a URL that starts with none of the protocols. Users often leave it out, and such a link would lead
 * to a page of this application.
 */
export function addMissingProtocol(url: string, protocols: readonly string[]): string {
  const trimmed = url.trim()
  const isComplete = protocols.some((protocol) => trimmed.toLowerCase().startsWith(`${protocol}:`))
  return isComplete ? trimmed : `http://${trimmed}`
}
