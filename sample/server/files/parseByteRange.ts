import { HttpError } from '../http/HttpError'

/** First byte and the one after the last, as a header such as "bytes=0-99" asks; undefined without a header. */
export function parseByteRange(
  header: string | undefined,
  size: number,
): [start: number, end: number] | undefined {
  if (header === undefined) return undefined
  const [, first = '', last = ''] = /^bytes=(\d*)-(\d*)$/.exec(header) ?? []
  const start = first === '' ? Math.max(size - Number(last), 0) : Number(first)
  const end = first === '' || last === '' ? size : Math.min(Number(last) + 1, size)
  if ((first === '' && last === '') || start >= end) {
    throw new HttpError(400, `"${header}" asks for no bytes of ${size}.`)
  }
  return [start, end]
}
