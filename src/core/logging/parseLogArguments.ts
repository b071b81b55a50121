/**
 * Separates the values of a log call from its options. If the last argument is an object with the field `sendError` or
 * `stubError`, it contains the options. With `sendError: true`, the message must be sent to the server immediately.
 * `stubError` has no effect.
 */
export function parseLogArguments(values: unknown[]): { values: unknown[]; isUrgent: boolean } {
  const last = values.at(-1)
  const hasOptions =
    typeof last === 'object' &&
    last !== null &&
    !Array.isArray(last) &&
    (Object.hasOwn(last, 'sendError') || Object.hasOwn(last, 'stubError'))
  if (!hasOptions) return { values, isUrgent: false }
  return { values: values.slice(0, -1), isUrgent: Boolean((last as { sendError?: boolean }).sendError) }
}
