/** In Safari, an error without a stack can have these fields. */
interface ErrorWithSource extends Error {
  sourceURL?: string
  line?: number
}

function formatError({ name, message, stack, sourceURL, line }: ErrorWithSource): string {
  if (stack) return message && stack.includes(message) ? stack : `Error: ${message}\n${stack}`
  return sourceURL && line ? `${message}\n${sourceURL}:${line}` : message || name
}

function formatAsJson(value: unknown): string {
  try {
    return JSON.stringify(value) ?? String(value)
  } catch {
    return Object.prototype.toString.call(value)
  }
}

function formatValue(value: unknown): string {
  if (typeof value === 'string') return value
  return value instanceof Error ? formatError(value) : formatAsJson(value)
}

export const toLogText = (values: unknown[]): string => values.map(formatValue).join(' ')
