/** What a person types as an address often lacks the protocol, and would lead into this application. */
export function addMissingProtocol(address: string, protocols: readonly string[]): string {
  const typed = address.trim()
  const isComplete = protocols.some((protocol) => typed.toLowerCase().startsWith(`${protocol}:`))
  return isComplete ? typed : `http://${typed}`
}
