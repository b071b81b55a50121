/** An error of PouchDB, or one of ours in the same form. */
export interface AgentFailure extends Error {
  status: number
  error: true
  reason: string
  type?: string
}

export const createFailure = (status = 500, name = 'error', message = 'unknown'): AgentFailure =>
  Object.assign(new Error(message), { error: true as const, name, reason: message, status })

/** Creates the error for a missing document. */
export const notFound = (id?: string): AgentFailure =>
  createFailure(404, 'not_found', id ? `missing ${id}` : 'missing')

const getStatus = (error: unknown): unknown => (error as Partial<AgentFailure> | undefined)?.status

export const isNotFound = (error: unknown): boolean => getStatus(error) === 404
export const isConflict = (error: unknown): boolean => getStatus(error) === 409
/** For errors of PouchDB. Those of the file system have a code instead. */
export const isDeviceFull = (error: unknown): boolean =>
  (error as Partial<AgentFailure> | undefined)?.reason === 'QuotaExceededError'

/** Returns a text for the log. It says what failed, but contains nothing that the user wrote. */
export function describeFailure(error: unknown): string {
  const { name, status, message, reason, fnName, id } = Object(error) as Record<string, unknown>
  return [name, status, fnName, id, message || reason].filter((part) => part !== undefined).join(' ')
}
