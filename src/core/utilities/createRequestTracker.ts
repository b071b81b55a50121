/** Each call begins a request and gives the question whether it is still the newest. */
export function createRequestTracker(): () => () => boolean {
  let newest = {}
  return () => {
    const request = (newest = {})
    return () => request === newest
  }
}
