/** The form in which the content of a file is returned. */
export const ReadEncodings = {
  UTF8: 'utf8',
  ARRAY_BUFFER: 'ArrayBuffer',
  PARSED_JSON: 'ParsedJson',
  BLOB: 'blob',
  BINARY: 'binary',
} as const

export type ReadEncoding = (typeof ReadEncodings)[keyof typeof ReadEncodings]
