/**
 * Helps to ignore the responses of outdated requests. Returns the function `beginRequest`. Call it at the start of each
 * request: `const isNewest = beginRequest()`. After the response, `isNewest()` returns false if another request has
 * started in the meantime.
 */
export function createRequestTracker(): () => () => boolean {
  let newestRequest = {}
  return () => {
    const request = {}
    newestRequest = request
    return () => request === newestRequest
  }
}
