import { HttpError } from '../http/HttpError'

/** So many lists and records in each other: more than twice of what the application sends. */
const deepest = 20

const isWithin = (value: unknown, levels: number): boolean =>
  typeof value !== 'object' ||
  value === null ||
  (levels > 0 && Object.values(value).every((inner) => isWithin(inner, levels - 1)))

/** Nothing where the text is no JSON. What is nested without end could never be written down again. */
export function parseJson(text: string): unknown {
  let value: unknown
  try {
    value = JSON.parse(text)
  } catch {
    return undefined
  }
  if (!isWithin(value, deepest)) throw new HttpError(400, 'The request is nested too deeply.')
  return value
}
