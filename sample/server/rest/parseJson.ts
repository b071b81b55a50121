import { HttpError } from '../http/HttpError'

/** More than twice the depth of what the application sends. */
const MAX_DEPTH = 20

const isDepthAllowed = (value: unknown, maxDepth: number): boolean =>
  typeof value !== 'object' ||
  value === null ||
  (maxDepth > 0 && Object.values(value).every((inner) => isDepthAllowed(inner, maxDepth - 1)))

/**
 * Returns undefined if the text is not JSON. Throws if it is nested too deeply: `JSON.stringify` could not save such a
 * value.
 */
export function parseJson(text: string): unknown {
  let value: unknown
  try {
    value = JSON.parse(text)
  } catch {
    return undefined
  }
  if (!isDepthAllowed(value, MAX_DEPTH)) throw new HttpError(400, 'The request is nested too deeply.')
  return value
}
