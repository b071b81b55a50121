import type { ByteRange } from '@/assets/PublicationFiles'
import { AppConstants } from '@/core/constants/AppConstants'
import { ContentReadModes } from '@/core/constants/files/ContentReadModes'
import { type ReadEncoding, ReadEncodings } from '@/core/constants/files/ReadEncodings'
import type { HttpRequest } from '@/data/HttpRequest'

interface Options<Encoding> {
  encoding: Encoding
  /** Whether a file that is read from the server is cached on the device. */
  useCache: boolean
  /** Timeout of the request to the server, in ms. */
  maxTimeout: number
  /** Further options of the request to the server. */
  transport?: Pick<HttpRequest, 'priority' | 'filePurpose' | 'expectedStatuses'>
}

/**
 * HTTP statuses with which the server refuses a single file. Passed as `expectedStatuses`, so that they do not count as
 * a lost connection.
 */
export const refusalStatuses = [403, 404, 410]

interface WholeFile {
  accessType: typeof ContentReadModes.FULL
}

interface PartOfFile {
  accessType: typeof ContentReadModes.CHUNKED
  chunkOffset: ByteRange
}

export type ReadOptions<Encoding extends ReadEncoding = ReadEncoding> = Options<Encoding> &
  (WholeFile | PartOfFile)

const createWholeFileOptions = <Encoding extends ReadEncoding>(
  encoding: Encoding,
  useCache = false,
  maxTimeout: number = AppConstants.MAX_TIMEOUT,
): ReadOptions<Encoding> => ({ encoding, useCache, maxTimeout, accessType: ContentReadModes.FULL })

const createRangeOptions = <Encoding extends ReadEncoding>(
  encoding: Encoding,
  chunkOffset: ByteRange,
  useCache = false,
): ReadOptions<Encoding> => ({
  ...createWholeFileOptions(encoding, useCache),
  accessType: ContentReadModes.CHUNKED,
  chunkOffset,
})

/** For audio and downloads. They get more time than other files, because they can be large. */
const createLargeBlobOptions = (useCache?: boolean) =>
  createWholeFileOptions(ReadEncodings.BLOB, useCache, AppConstants.AUDIO_FILE_MAX_TIMEOUT)

/** Presets for reading the files of publications. */
export const ReadOptionsHelper = {
  getParsedJsonOptions: (useCache?: boolean) => createWholeFileOptions(ReadEncodings.PARSED_JSON, useCache),
  /** Only for `createFileSourcePath`: reading with these options throws. */
  getBinaryOptions: () => createWholeFileOptions(ReadEncodings.BINARY),
  getArrayBufferChunkOptions: (range: ByteRange, useCache?: boolean) =>
    createRangeOptions(ReadEncodings.ARRAY_BUFFER, range, useCache),
  getBlobOptions: (useCache?: boolean) => createWholeFileOptions(ReadEncodings.BLOB, useCache),
  /** For downloads of all asset types. */
  getContentBlobOptions: createLargeBlobOptions,
  getAudioBlobOptions: createLargeBlobOptions,
  getUtf8Options: () => createWholeFileOptions(ReadEncodings.UTF8),
  getUtf8ChunkOptions: (range: ByteRange) => createRangeOptions(ReadEncodings.UTF8, range),
}
