import type { ByteRange } from '@/assets/PublicationFiles'
import { AppConstants } from '@/core/constants/AppConstants'
import { ContentReadModes } from '@/core/constants/files/ContentReadModes'
import { type ReadEncoding, ReadEncodings } from '@/core/constants/files/ReadEncodings'
import type { HttpRequest } from '@/data/HttpRequest'

interface Options<Encoding> {
  encoding: Encoding
  /** Whether what comes from the server may be kept on the device for the next time. */
  useCache: boolean
  /** Of a request to the server, in ms. */
  maxTimeout: number
  transport?: Pick<HttpRequest, 'priority' | 'patience' | 'answers'>
}

/** Where the server answers so, this one file is missing, not the network. */
export const refusals = [403, 404, 410]

interface WholeFile {
  accessType: typeof ContentReadModes.FULL
}

interface PartOfFile {
  accessType: typeof ContentReadModes.CHUNKED
  chunkOffset: ByteRange
}

export type ReadOptions<Encoding extends ReadEncoding = ReadEncoding> = Options<Encoding> &
  (WholeFile | PartOfFile)

const readWhole = <Encoding extends ReadEncoding>(
  encoding: Encoding,
  useCache = false,
  maxTimeout: number = AppConstants.MAX_TIMEOUT,
): ReadOptions<Encoding> => ({ encoding, useCache, maxTimeout, accessType: ContentReadModes.FULL })

const readPart = <Encoding extends ReadEncoding>(
  encoding: Encoding,
  chunkOffset: ByteRange,
  useCache = false,
): ReadOptions<Encoding> => ({
  ...readWhole(encoding, useCache),
  accessType: ContentReadModes.CHUNKED,
  chunkOffset,
})

/** How the files of publications are read. */
export const ReadOptionsHelper = {
  getParsedJsonOptions: (useCache?: boolean) => readWhole(ReadEncodings.PARSED_JSON, useCache),
  /** Only for making addresses. */
  getBinaryOptions: () => readWhole(ReadEncodings.BINARY),
  getArrayBufferChunkOptions: (range: ByteRange, useCache?: boolean) =>
    readPart(ReadEncodings.ARRAY_BUFFER, range, useCache),
  getBlobOptions: (useCache?: boolean) => readWhole(ReadEncodings.BLOB, useCache),
  getContentBlobOptions: (useCache?: boolean) =>
    readWhole(ReadEncodings.BLOB, useCache, AppConstants.AUDIO_FILE_MAX_TIMEOUT),
  getAudioBlobOptions: (useCache?: boolean) =>
    readWhole(ReadEncodings.BLOB, useCache, AppConstants.AUDIO_FILE_MAX_TIMEOUT),
  getUtf8Options: () => readWhole(ReadEncodings.UTF8),
  getUtf8ChunkOptions: (range: ByteRange) => readPart(ReadEncodings.UTF8, range),
}
