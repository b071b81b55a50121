import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import type { ReadEncoding } from '@/core/constants/files/ReadEncodings'
import { utf8ArrayToStr } from '@/core/utilities/utf8ArrayToStr'

/** Type of the data for each encoding. */
export interface FileContents {
  utf8: string
  ArrayBuffer: ArrayBuffer
  ParsedJson: unknown
  blob: Blob
  binary: never
}

const HAS_TAG = /<\/?[a-z].*>/is

const isObject = (data: unknown): data is object => typeof data === 'object' && data !== null

const isJson = (text: string): boolean => {
  try {
    JSON.parse(text)
    return true
  } catch {
    return false
  }
}

const createParseError = (message: string): Error =>
  Object.assign(new Error(message), { type: ErrorTypes.PARSE_ERROR })

function throwUnsupportedData(encoding: ReadEncoding, data: unknown): never {
  throw createParseError(`Get parse remote resp to ${encoding} unsuported data: ${data}`)
}

/**
 * The drivers pass files as bytes or blobs, and the files of compilations as objects. Text is supported, but no driver
 * passes it at present.
 */
const converters: { [Encoding in ReadEncoding]: (data: unknown) => FileContents[Encoding] } = {
  ParsedJson(data) {
    const content = data instanceof ArrayBuffer ? utf8ArrayToStr(data) : data
    if (typeof content !== 'string')
      return isObject(content) ? content : throwUnsupportedData('ParsedJson', data)
    try {
      return JSON.parse(content)
    } catch (error) {
      throw createParseError(error instanceof Error ? error.message : String(error))
    }
  },
  utf8(data) {
    if (data instanceof ArrayBuffer) return utf8ArrayToStr(data)
    if (typeof data === 'string') return data
    return isObject(data) ? JSON.stringify(data) : throwUnsupportedData('utf8', data)
  },
  ArrayBuffer: (data) => (data instanceof ArrayBuffer ? data : throwUnsupportedData('ArrayBuffer', data)),
  blob(data) {
    if (data instanceof Blob) return data
    // The type only matters for audio files, which are played. Others are stored, which discards the type.
    if (data instanceof ArrayBuffer) return new Blob([data], { type: 'audio/x-m4a' })
    if (typeof data === 'string') {
      const isMarkupOrJson = HAS_TAG.test(data) || isJson(data)
      return isMarkupOrJson ? new Blob([data], { type: 'text/html' }) : throwUnsupportedData('blob', data)
    }
    if (!isObject(data)) return throwUnsupportedData('blob', data)
    return new Blob([JSON.stringify(data, null, 2)], { type: 'application/json' })
  },
  binary() {
    throw createParseError('Get unsuported read option type binary in remote file handling')
  },
}

/** Converts the data of a file to the requested encoding. Throws if that is impossible. */
export const parseFileData = <Encoding extends ReadEncoding>(
  data: unknown,
  encoding: Encoding,
): FileContents[Encoding] => converters[encoding](data)
