import { parseJson } from './parseJson'

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

export const asText = (value: unknown): string => (typeof value === 'string' ? value : '')

export const asRecord = (value: unknown): Record<string, unknown> => (isRecord(value) ? value : {})

/** Records and lists travel in a query as JSON text. */
export const parseQueryFields = (query: URLSearchParams): Record<string, unknown> =>
  Object.fromEntries(
    [...query].map(([name, text]) => [name, /^[[{]/.test(text) ? (parseJson(text) ?? text) : text]),
  )

export const parseBodyFields = (body: Buffer): Record<string, unknown> => asRecord(parseJson(body.toString()))
