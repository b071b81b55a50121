/** Some browsers tell the place of an error in these fields when it has no stack. */
interface PlacedError extends Error {
  sourceURL?: string
  line?: number
}

function errorText({ name, message, stack, sourceURL, line }: PlacedError): string {
  if (stack) return message && stack.includes(message) ? stack : `Error: ${message}\n${stack}`
  return sourceURL && line ? `${message}\n${sourceURL}:${line}` : message || name
}

function jsonText(value: unknown): string {
  try {
    return JSON.stringify(value) ?? String(value)
  } catch {
    return Object.prototype.toString.call(value)
  }
}

function valueText(value: unknown): string {
  if (typeof value === 'string') return value
  return value instanceof Error ? errorText(value) : jsonText(value)
}

export const toLogText = (values: unknown[]): string => values.map(valueText).join(' ')
