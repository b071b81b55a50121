/** Whether a response refuses the request. Its status is 200, because error statuses count as network errors. */
export function isRefusal(data: unknown): boolean {
  if (typeof data !== 'object' || data === null || Array.isArray(data)) return false
  return 'message' in data || ('status' in data && data.status === 'ERROR')
}
