import { FileAssetDriver } from '@/assets/files/FileAssetDriver'
import { isWebPage } from '@/assets/files/isWebPage'
import { type FileContents, parseFileData } from '@/assets/files/parseFileData'
import type { ReadOptions } from '@/assets/files/ReadOptions'
import type { RemoteFileCache } from '@/assets/files/RemoteFileCache'
import type { ByteRange } from '@/assets/PublicationFiles'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { AssetSources } from '@/core/constants/files/AssetSources'
import { ContentReadModes } from '@/core/constants/files/ContentReadModes'
import { type ReadEncoding, ReadEncodings } from '@/core/constants/files/ReadEncodings'
import { isNetworkError } from '@/core/isNetworkError'
import { HttpClient } from '@/data/HttpClient'
import { HttpFailure } from '@/data/HttpFailure'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

const PARTIAL_CONTENT = 206

const removeQuery = (url: string): string => url.replace(/\/?\?.*$/, '')

const isImage = (path: string): boolean => /\.(webp|png)$/.test(removeQuery(path))

/** Removes the run id from a network error, because the logs must not contain it. Returns other errors unchanged. */
function toLoggableError(failure: unknown, url: string): unknown {
  if (!(failure instanceof HttpFailure) || !isNetworkError(failure)) return failure
  const message = `${failure.message} filePath ${removeQuery(url)}`
  return Object.assign(new Error(message), { type: ErrorTypes.NETWORK_ERROR })
}

/** Reads files from the server, or from the cache if there is a copy. */
export class FilesHandlingRemote extends FileAssetDriver {
  serverUrl = ''
  runId = ''
  private cache?: RemoteFileCache
  /** Cache keys of files that were read before the cache was ready. `setCache` downloads them again. */
  private readonly uncachedKeys = new Set<string>()

  constructor() {
    super(AssetSources.REMOTE)
  }

  /** Must be called each time the cache is ready, also when it was opened again. */
  setCache(cache: RemoteFileCache): void {
    this.cache = cache
    this.uncachedKeys.forEach((key) => void cache.downloadFileToCache(key))
    this.uncachedKeys.clear()
  }

  isAvailable(): boolean {
    return OnlineStatusMonitor.checkIsOnline() || Boolean(this.cache?.isReady())
  }

  override getUnavailableError(): Error {
    return Object.assign(super.getUnavailableError(), { type: ErrorTypes.NETWORK_ERROR })
  }

  /** Creates the URL of a file. The server needs no run id for byte ranges and images. */
  override async createFileSourcePath(path: string, { accessType }: ReadOptions): Promise<string> {
    if (accessType === ContentReadModes.CHUNKED) return `${this.serverUrl}chunked/${path}`
    const url = `${this.serverUrl}files/${path}`
    if (!this.runId || isImage(path)) return url
    return `${url}${path.includes('?') ? '&' : '?'}RunId=${encodeURIComponent(this.runId)}`
  }

  /**
   * Reads a file from the cache or, if the cache has no readable copy, from the server. `useCache` only decides whether
   * a file from the server is cached: an existing copy is used in any case.
   */
  override async readFile<Encoding extends ReadEncoding>(
    path: string,
    options: ReadOptions<Encoding>,
  ): Promise<FileContents[Encoding]> {
    const cache = this.cache?.isReady() ? this.cache : undefined
    const key = removeQuery(path)
    const cachedData =
      cache?.isFileInCache(key) && (await cache.readFile(key, options).catch(() => undefined))
    if (cachedData) return cachedData
    const data = await this.fetchFile(path, options)
    // This can be the sign-in page of a public network, which must not be cached as a file of the publication.
    if (await isWebPage(data)) {
      const failure = new Error(`Network Error: received a web page instead of ${key}`)
      throw Object.assign(failure, { type: ErrorTypes.NETWORK_ERROR })
    }
    if (options.useCache) {
      if (!cache) this.uncachedKeys.add(key)
      // Only a part was read, but the cache stores whole files. So the whole file is downloaded in the background.
      else if (options.accessType === ContentReadModes.CHUNKED) void cache.downloadFileToCache(key)
      else await cache.saveFile(key, data)
    }
    return parseFileData(data, options.encoding)
  }

  private async fetchFile(path: string, options: ReadOptions): Promise<ArrayBuffer | Blob> {
    const url = await this.createFileSourcePath(path, options)
    const request = { maxTimeout: options.maxTimeout, filePurpose: 'reading', ...options.transport } as const
    try {
      if (options.accessType === ContentReadModes.CHUNKED)
        return await this.fetchPart(url, options.chunkOffset, request)
      const responseType = options.encoding === ReadEncodings.BLOB ? 'blob' : 'arraybuffer'
      return (await HttpClient.get<ArrayBuffer | Blob>(url, { ...request, responseType })).data
    } catch (failure) {
      throw toLoggableError(failure, url)
    }
  }

  private async fetchPart(
    url: string,
    { start, end }: ByteRange,
    request: Parameters<typeof HttpClient.get>[1],
  ): Promise<ArrayBuffer> {
    const headers = { Range: `bytes=${start}-${end - 1}`, 'Cache-Control': 'no-cache' }
    const { data, status } = await HttpClient.get<ArrayBuffer>(url, {
      ...request,
      headers,
      responseType: 'arraybuffer',
    })
    // Some servers ignore the Range header and send the whole file.
    const isPart = status === PARTIAL_CONTENT || data.byteLength === end - start
    return isPart ? data : data.slice(start, end)
  }
}
