/**
 * Returns a function to call when a request starts. That function returns `isNewest`, which says whether no other request
 * has started since. Only the response of the newest request should be used.
 */
export function createRequestTracker(): () => () => boolean {
  let newest = {}
  return () => {
    const request = (newest = {})
    return () => request === newest
  }
}
