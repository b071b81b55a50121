import { HttpError } from '../http/HttpError'

export interface ByteRange {
  start: number
  /** The index after the last byte. */
  end: number
}

/**
 * Parses a `Range` header, such as "bytes=0-99", for a file with `size` bytes. Returns undefined if there is no header.
 */
export function parseByteRange(header: string | undefined, size: number): ByteRange | undefined {
  if (header === undefined) return undefined
  const [, first = '', last = ''] = /^bytes=(\d*)-(\d*)$/.exec(header) ?? []
  // "bytes=-5" means the last five bytes.
  const start = first === '' ? Math.max(size - Number(last), 0) : Number(first)
  const end = first === '' || last === '' ? size : Math.min(Number(last) + 1, size)
  if ((first === '' && last === '') || start >= end) {
    throw new HttpError(400, `Invalid range "${header}": the file has ${size} bytes.`)
  }
  return { start, end }
}
