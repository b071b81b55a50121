import { parseJson } from './parseJson'

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

export const textOf = (value: unknown): string => (typeof value === 'string' ? value : '')

export const recordOf = (value: unknown): Record<string, unknown> => (isRecord(value) ? value : {})

/** Records and lists travel in a query as JSON text. */
export const queryFields = (query: URLSearchParams): Record<string, unknown> =>
  Object.fromEntries(
    [...query].map(([name, text]) => [name, /^[[{]/.test(text) ? (parseJson(text) ?? text) : text]),
  )

export const bodyFields = (body: Buffer): Record<string, unknown> => recordOf(parseJson(body.toString()))
