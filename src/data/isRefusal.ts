/** A server refuses with an answer like any other, since an error status would stand for a lost connection. */
export function isRefusal(data: unknown): boolean {
  if (typeof data !== 'object' || data === null || Array.isArray(data)) return false
  return 'message' in data || ('status' in data && data.status === 'ERROR')
}
