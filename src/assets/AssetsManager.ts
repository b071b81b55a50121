import type { BookMetaFile } from '@/assets/BookMetaFile'
import type { AssetChangeListener } from '@/assets/downloads/AssetChangeEvents'
import type { StorageSizes } from '@/assets/files/FileAssetDriver'
import { FilesHandling } from '@/assets/files/FilesHandling'
import { ReadOptionsHelper } from '@/assets/files/ReadOptions'
import { findCoverExtension } from '@/assets/findCoverExtension'
import type { AssetMapper } from '@/assets/publication/AssetMapper'
import type { PublicationTrackingItemView } from '@/assets/publication/PublicationTrackingItemView'
import type { AlignmentIndexFile, ByteRange, ContentIndexFile, PauseMap } from '@/assets/PublicationFiles'
import type { AbstractAssetReader } from '@/assets/reading/AbstractAssetReader'
import { getAssetNameAudioList, getAssetNameContentList, getAssetNameList } from '@/assets/reading/assetNames'
import type { Context } from '@/core/configuration/Context'
import type { AssetSource } from '@/core/constants/files/AssetSources'
import { AssetStrategy } from '@/core/constants/files/AssetStrategy'
import { type AssetType, AssetTypes } from '@/core/constants/files/AssetTypes'
import { coverPixels, type CoverSize } from '@/core/constants/files/CoverSizes'
import { getLogger } from '@/core/logging/Logger'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'

/** Stored file names of a publication's covers, by logical name, such as "cover_96x126.webp". */
export type CoverMap = Record<string, string>

type AssetContext = Pick<Context, 'downloadUrl' | 'assetStretagy'>

const logger = getLogger('AssetsManager')
const initialized = PromiseUtils.createDeferred()

let coverExtension = '.png'
let strategy: Context['assetStretagy'] = AssetStrategy.OFFLINE_SOURCE
let readerPromise: Promise<AbstractAssetReader> | undefined

/** Loads the code of the reader on first use: the start page shows covers, but reads no publication. */
async function loadReader(): Promise<AbstractAssetReader> {
  try {
    if (strategy === AssetStrategy.REMOTE_SOURCE) {
      const { RemoteAssetReader } = await import('@/assets/reading/RemoteAssetReader')
      return new RemoteAssetReader(coverExtension)
    }
    const { LocalAssetReader } = await import('@/assets/reading/LocalAssetReader')
    return new LocalAssetReader(coverExtension)
  } catch (error) {
    readerPromise = undefined
    logger.fatal(`Error while initializing AssetsManager on client. Error: ${error}`)
    throw error
  }
}

/** Waits until `init` has finished, and then passes the reader to `use`. */
async function withReader<Result>(
  use: (reader: AbstractAssetReader) => Result | Promise<Result>,
): Promise<Result> {
  await initialized.promise
  readerPromise ??= loadReader()
  return use(await readerPromise)
}

const loadDownloadQueue = async () => (await import('@/assets/downloads/DownloadQueue')).DownloadQueue

const createCoverName = (size: CoverSize): string => `cover_${coverPixels[size]}`

/** Reads, downloads and deletes the files of publications. Callers use logical names and need not know the source. */
export const AssetsManager = {
  /** Opens the files on the device and sets the server URL. Can be called again, for example with another URL. */
  async init(context: AssetContext, runId?: string): Promise<{ errors: Context['initErrors'] }> {
    const errors: Context['initErrors'] = []
    if (runId) FilesHandling.setRunId(runId)
    const filesOpened = FilesHandling.init(context).catch((error: Error & { code?: number }) => {
      logger.error(`Error while initializing FileTransport. Error: ${error}`)
      errors.push(error)
    })
    coverExtension = await findCoverExtension()
    await filesOpened
    strategy = context.assetStretagy
    readerPromise = undefined
    initialized.resolve()
    logger.info('Client side asset manager initialized')
    return { errors }
  },
  /** The run id identifies the user's session. It is added to the URLs of files, except for images and byte ranges. */
  setRunId: (runId: string): void => FilesHandling.setRunId(runId),

  /** Loads the code that is needed to open a publication. */
  preloadCode: (): Promise<void> => withReader(() => undefined),
  /** Finds out where the files of a publication are. With `forced`, also looks for a newer version on the server. */
  initBookAssets: (publicationId: string, forced?: boolean): Promise<unknown> =>
    withReader((reader) => reader.initBookAssets(publicationId, forced)),
  /** Requests the files that are needed first when a publication is opened. Their first read uses the result. */
  prefetchFirstFiles: (publicationId: string, forced: boolean): Promise<void> =>
    withReader((reader) => reader.prefetchFirstFiles(publicationId, forced)),
  /** Forgets where the files of a publication are, so that the next read finds out again. */
  destroyPublicationAssetState: (publicationId: string): Promise<void> =>
    withReader((reader) => reader.destroyTrackingItem(publicationId)),

  readBookMetaFile: (publicationId: string): Promise<BookMetaFile> =>
    withReader((reader) => reader.readBookMetaFile(publicationId)),
  readContentIndexes: (publicationId: string): Promise<ContentIndexFile> =>
    withReader((reader) => reader.readContentIndexes(publicationId)),
  bookContentByChunk: (publicationId: string, range: ByteRange): Promise<ArrayBuffer> =>
    withReader((reader) => reader.bookContentByChunk(publicationId, range)),
  bookAlignmentByChunk: (publicationId: string, range: ByteRange): Promise<ArrayBuffer> =>
    withReader((reader) => reader.bookAlignmentByChunk(publicationId, range)),
  readAlignmentIndex: (publicationId: string): Promise<AlignmentIndexFile> =>
    withReader((reader) => reader.readAlignmentIndex(publicationId)),
  readerPauseMapFile: (publicationId: string): Promise<PauseMap> =>
    withReader((reader) => reader.readerPauseMapFile(publicationId)),
  readAudioFile: (publicationId: string, paraId: string): Promise<Blob> =>
    withReader((reader) => reader.readAudioFile(publicationId, paraId)),
  readFile: (publicationId: string, logicalName: string): Promise<string> =>
    withReader((reader) => reader.readFile(publicationId, logicalName)),
  readFileByChunk: (publicationId: string, logicalName: string, range: ByteRange): Promise<string> =>
    withReader((reader) => reader.readFileByChunk(publicationId, logicalName, range)),
  readLibraryFile: (path: string, source: AssetSource): Promise<unknown> =>
    withReader((reader) => reader.readLibraryFile(path, source)),
  writeFile: (path: string, data: unknown, source: AssetSource): Promise<void> =>
    withReader((reader) => reader.writeFile(path, data, source)),

  // Despite their names, the next three functions return URLs.
  getFileSourcePath: (publicationId: string, name: string, assetType: AssetType): Promise<string> =>
    withReader((reader) => reader.getFileSourcePath(publicationId, name, assetType)),
  getAudioSourcePath: (publicationId: string, paraId: string): Promise<string> =>
    withReader((reader) => reader.getFileSourcePath(publicationId, paraId, AssetTypes.AUDIO)),
  getCoverPath: (publicationId: string, size: CoverSize): Promise<string> =>
    withReader((reader) => reader.getFileSourcePath(publicationId, createCoverName(size), AssetTypes.COVER)),

  /**
   * Returns the URL of a cover. The caller knows the names of the cover files, so this does not have to read the
   * file map of the publication. `getCoverPath` reads it, which would be too slow for a list of books.
   */
  async buildBookCoverPath(
    publicationId: string,
    covers: CoverMap | undefined,
    size: CoverSize,
    source: AssetSource,
    { fileFormat }: { fileFormat?: string } = {},
  ): Promise<string> {
    await initialized.promise
    const file = covers?.[`${createCoverName(size)}${fileFormat ?? coverExtension}`]
    if (file) {
      const access = { path: `${publicationId}/${file}`, source }
      return FilesHandling.createFileSourcePath(access, ReadOptionsHelper.getBinaryOptions())
    }
    logger.warn(`${publicationId} doesn't have a cover`)
    return ''
  },

  /** Returns the name under which a file is stored, or '' if the publication does not contain the file. */
  getRealFileName: (publicationId: string, logicalName: string): Promise<string> =>
    withReader((reader) => reader.getRealFileName(publicationId, logicalName)),
  getAssetSource: (publicationId: string, assetType: AssetType): Promise<AssetSource> =>
    withReader((reader) => reader.getAssetSource(publicationId, assetType)),
  getMapperById: (publicationId: string): Promise<AssetMapper> =>
    withReader((reader) => reader.getMapperById(publicationId)),
  getPublicationTrackingItemView: (publicationId: string): Promise<PublicationTrackingItemView> =>
    withReader((reader) => reader.getPublicationTrackingItemView(publicationId)),

  /** Returns whether the source can be used now. */
  async isAvailable(source: AssetSource): Promise<boolean> {
    await initialized.promise
    return FilesHandling.isAvailable({ source })
  },
  /** Returns whether all sources can be used. If the browser cannot store files, nothing can be downloaded. */
  fileTransportAvailable: (): Promise<boolean> => withReader((reader) => reader.fileTransportAvailable()),
  async checkInternalMemory(source: AssetSource, excludedNames?: string[]): Promise<StorageSizes> {
    await initialized.promise
    return FilesHandling.getInternalMemory(source, excludedNames)
  },

  // These lists do not depend on a publication, but are asynchronous like all other functions here.
  getAssetNameContentList: async (hasAudio: boolean): Promise<AssetType[]> =>
    getAssetNameContentList(hasAudio),
  getAssetNameAudioList: async (): Promise<AssetType[]> => getAssetNameAudioList(),
  getAssetNameList: async (hasAudio: boolean): Promise<AssetType[]> => getAssetNameList(hasAudio),

  // The following four functions change which file is read for a name, for example the audio of a paragraph in a
  // compilation. They change neither the files nor their list on the device, and `destroyPublicationAssetState`
  // discards the changes.
  /** Swaps the files of two names. */
  switchAssetInfo: (
    publicationId: string,
    firstName: string,
    secondName: string,
    assetType: AssetType,
  ): Promise<void> =>
    withReader((reader) => reader.switchAssetInfo(publicationId, firstName, secondName, assetType)),
  /** Assigns the audio file of the paragraph `sourceId` to the paragraph `targetId` as well. */
  replaceAssetInfo: (publicationId: string, sourceId: string, targetId: string): Promise<void> =>
    withReader((reader) => reader.replaceAssetInfo(publicationId, sourceId, targetId)),
  /** Makes the audio file of a paragraph unavailable. The audio of the publication then counts as incomplete. */
  removeAssetInfo: (publicationId: string, paraId: string): Promise<void> =>
    withReader((reader) => reader.removeAssetInfo(publicationId, paraId)),
  /** Removes a file from the publication, which counts as complete without it. */
  deleteAssetFile: (publicationId: string, name: string, assetType: AssetType): Promise<void> =>
    withReader((reader) => reader.deleteAssetFile(publicationId, name, assetType)),

  isAssetDownloaded: (publicationId: string, assetType: AssetType): Promise<boolean> =>
    withReader((reader) => reader.isAssetDownloaded(publicationId, assetType)),
  /** Returns for each asset type whether it is valid: all its files are in one of the sources, and none is empty. */
  checkPublicationAssetsOnSources: (
    publicationId: string,
    assetTypes: AssetType[],
    sources: AssetSource[],
  ): Promise<{ assetName: AssetType; valid: boolean }[]> =>
    withReader((reader) => reader.checkPublicationAssetsOnSources(publicationId, assetTypes, sources)),

  // Downloads stay in a queue until they are complete: if one fails, it continues at the next start or when the device
  // is online again. With `AssetStrategy.REMOTE_SOURCE`, nothing is stored on the device: `downloads` is undefined, and
  // the following functions do nothing.
  downloadPublication: (publicationId: string): Promise<void> =>
    withReader(({ downloads }) => downloads?.downloadPublication(publicationId)),
  downloadAsset: (publicationId: string, assetType: AssetType): Promise<void> =>
    withReader(({ downloads }) => downloads?.downloadAsset(publicationId, assetType)),
  /**
   * Continues the downloads in the queue. Never rejects. `onPublicationSettled` is called for each publication when all
   * its downloads have succeeded or failed.
   */
  resumeDownloadIfNeeded: (
    onPublicationSettled: (publicationId: string) => void = () => undefined,
  ): Promise<void> =>
    withReader(({ downloads }) => downloads?.resume(onPublicationSettled)).catch((error) =>
      logger.warn(`Downloads could not be resumed: ${error}`),
    ),
  /** Returns the asset types of a publication that are still to be downloaded. */
  async getAssetQueueById(publicationId: string): Promise<AssetType[]> {
    return (await loadDownloadQueue()).getAssetNames(publicationId)
  },
  async isPublicationInQueue(publicationId: string): Promise<boolean> {
    return (await loadDownloadQueue()).isPublicationInQueue(publicationId)
  },

  /** Stops the download and deletes the files that are already on the device. */
  cancelDownload: (publicationId: string): Promise<void> =>
    withReader(({ downloads }) => downloads?.cancelDownload(publicationId)),
  cancelDownloadingAsset: (publicationId: string, assetType: AssetType): Promise<void> =>
    withReader(({ downloads }) => downloads?.cancelDownloadingAsset(publicationId, assetType)),
  updatePublication: (publicationId: string, excludedAssets?: AssetType[]): Promise<unknown> =>
    withReader(({ downloads }) => downloads?.updatePublication(publicationId, excludedAssets)),
  /** Stops the update and keeps the version that is on the device. */
  cancelUpdate: (publicationId: string): Promise<void> =>
    withReader(({ downloads }) => downloads?.cancelUpdate(publicationId)),
  removePublication: (publicationId: string): Promise<void> =>
    withReader(({ downloads }) => downloads?.removePublication(publicationId)),
  removeAssets: (publicationId: string, assetTypes: AssetType[]): Promise<void> =>
    withReader(({ downloads }) => downloads?.removeAssets(publicationId, assetTypes)),
  /**
   * Deletes all publications except `keptPublicationIds` and those whose download starts in the meantime. Returns the
   * ids of the latter.
   */
  removeAll: (source: AssetSource, keptPublicationIds?: string[]): Promise<string[]> =>
    withReader(({ downloads }) => downloads?.removeAll(source, keptPublicationIds) ?? []),

  /**
   * Calls the listener when files of the publication are downloaded or deleted, until `removeDownloadListener` is
   * called with the same `listenerId`. Replaces an earlier listener with this id.
   */
  addChangeListener: (
    publicationId: string,
    listener: AssetChangeListener,
    listenerId: string,
  ): Promise<void> =>
    withReader(({ downloads }) => downloads?.addChangeListener(publicationId, listener, listenerId)),
  removeDownloadListener: (publicationId: string, listenerId: string): Promise<void> =>
    withReader(({ downloads }) => downloads?.removeDownloadListener(publicationId, listenerId)),
}
