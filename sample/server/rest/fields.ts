import { parseJson } from './parseJson'

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** Returns the value if it is a string, otherwise an empty string. */
export const asText = (value: unknown): string => (typeof value === 'string' ? value : '')

/** Returns the value if it is an object, otherwise an empty object. */
export const asRecord = (value: unknown): Record<string, unknown> => (isRecord(value) ? value : {})

/** Returns the fields of a query. Objects and arrays are parsed, because the client sends them as JSON. */
export const parseQueryFields = (query: URLSearchParams): Record<string, unknown> =>
  Object.fromEntries(
    [...query].map(([name, text]) => [name, /^[[{]/.test(text) ? (parseJson(text) ?? text) : text]),
  )

/** Returns the fields of a JSON body, or an empty object if the body is anything else. */
export const parseBodyFields = (body: Buffer): Record<string, unknown> => asRecord(parseJson(body.toString()))
