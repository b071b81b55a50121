import { HttpError } from './HttpError'

const isSafeSegment = (segment: string): boolean => /^[\w.-]+$/.test(segment) && !/^\.+$/.test(segment)

/** Returns the segments of a URL path. Throws if a segment is unsafe in a file path, such as "..". */
export function parsePathSegments(path: string): string[] {
  const segments = path.split('/').filter((segment) => segment !== '')
  const unsafe = segments.find((segment) => !isSafeSegment(segment))
  if (unsafe !== undefined) throw new HttpError(400, `Invalid path segment: "${unsafe}"`)
  return segments
}
