/** How failures of the document databases look, those of the library and our own. */
export interface AgentFailure extends Error {
  status: number
  error: true
  reason: string
  type?: string
}

export const createFailure = (status = 500, name = 'error', message = 'unknown'): AgentFailure =>
  Object.assign(new Error(message), { error: true as const, name, reason: message, status })

export const notFound = (id?: string): AgentFailure =>
  createFailure(404, 'not_found', id ? `missing ${id}` : 'missing')

const statusOf = (error: unknown): unknown => (error as Partial<AgentFailure> | undefined)?.status

export const isNotFound = (error: unknown): boolean => statusOf(error) === 404
export const isConflict = (error: unknown): boolean => statusOf(error) === 409
export const isDeviceFull = (error: unknown): boolean =>
  (error as Partial<AgentFailure> | undefined)?.reason === 'QuotaExceededError'

/** For log lines: what failed where, and nothing of what was to be stored. */
export function describeFailure(error: unknown): string {
  const { name, status, message, reason, fnName, id } = Object(error) as Record<string, unknown>
  return [name, status, fnName, id, message || reason].filter((part) => part !== undefined).join(' ')
}
