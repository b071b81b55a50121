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

/** From the names of a publication's cover files to their stored files. */
export type CoverMap = Record<string, string>

type AssetContext = Pick<Context, 'downloadUrl' | 'assetStretagy'>

const logger = getLogger('AssetsManager')
const started = PromiseUtils.createDeferred()

let coverExtension = '.png'
let strategy: Context['assetStretagy'] = AssetStrategy.OFFLINE_SOURCE
let reader: Promise<AbstractAssetReader> | undefined

/** Not before it is needed: the first screen shows covers, but reads no publication. */
async function loadReader(): Promise<AbstractAssetReader> {
  try {
    if (strategy === AssetStrategy.REMOTE_SOURCE) {
      const { RemoteAssetReader } = await import('@/assets/reading/RemoteAssetReader')
      return new RemoteAssetReader(coverExtension)
    }
    const { LocalAssetReader } = await import('@/assets/reading/LocalAssetReader')
    return new LocalAssetReader(coverExtension)
  } catch (error) {
    reader = undefined
    logger.fatal(`Error while initializing AssetsManager on client. Error: ${error}`)
    throw error
  }
}

async function ask<Result>(
  question: (reader: AbstractAssetReader) => Result | Promise<Result>,
): Promise<Result> {
  await started.promise
  reader ??= loadReader()
  return question(await reader)
}

const loadQueue = async () => (await import('@/assets/downloads/DownloadQueue')).DownloadQueue

const createCoverName = (size: CoverSize): string => `cover_${coverPixels[size]}`

/** The files of all publications, by logical names; nobody needs to know where they lie. */
export const AssetsManager = {
  /** Again when the address of the server has changed. */
  async init(context: AssetContext, runId?: string): Promise<{ errors: Context['initErrors'] }> {
    const errors: Context['initErrors'] = []
    if (runId) FilesHandling.setRunId(runId)
    const opening = FilesHandling.init(context).catch((error: Error & { code?: number }) => {
      logger.error(`Error while initializing FileTransport. Error: ${error}`)
      errors.push(error)
    })
    coverExtension = await findCoverExtension()
    await opening
    strategy = context.assetStretagy
    reader = undefined
    started.resolve()
    logger.info('Client side asset manager initialized')
    return { errors }
  },
  /** Requests for files carry it. */
  setRunId: (runId: string): void => FilesHandling.setRunId(runId),

  /** Fetches the code that the first publication needs. */
  preload: (): Promise<void> => ask(() => undefined),
  initBookAssets: (publicationId: string, forced?: boolean): Promise<unknown> =>
    ask((assets) => assets.initBookAssets(publicationId, forced)),
  readAhead: (publicationId: string, forced: boolean): Promise<void> =>
    ask((assets) => assets.readAhead(publicationId, forced)),
  destroyPublicationAssetState: (publicationId: string): Promise<void> =>
    ask((assets) => assets.destroyTrackingItem(publicationId)),

  readBookMetaFile: (publicationId: string): Promise<BookMetaFile> =>
    ask((assets) => assets.readBookMetaFile(publicationId)),
  readContentIndexes: (publicationId: string): Promise<ContentIndexFile> =>
    ask((assets) => assets.readContentIndexes(publicationId)),
  bookContentByChunk: (publicationId: string, range: ByteRange): Promise<ArrayBuffer> =>
    ask((assets) => assets.bookContentByChunk(publicationId, range)),
  bookAlignmentByChunk: (publicationId: string, range: ByteRange): Promise<ArrayBuffer> =>
    ask((assets) => assets.bookAlignmentByChunk(publicationId, range)),
  readAlignmentIndex: (publicationId: string): Promise<AlignmentIndexFile> =>
    ask((assets) => assets.readAlignmentIndex(publicationId)),
  readerPauseMapFile: (publicationId: string): Promise<PauseMap> =>
    ask((assets) => assets.readerPauseMapFile(publicationId)),
  readAudioFile: (publicationId: string, paraId: string): Promise<Blob> =>
    ask((assets) => assets.readAudioFile(publicationId, paraId)),
  readFile: (publicationId: string, logicalName: string): Promise<string> =>
    ask((assets) => assets.readFile(publicationId, logicalName)),
  readFileByChunk: (publicationId: string, logicalName: string, range: ByteRange): Promise<string> =>
    ask((assets) => assets.readFileByChunk(publicationId, logicalName, range)),
  readLibraryFile: (path: string, source: AssetSource): Promise<unknown> =>
    ask((assets) => assets.readLibraryFile(path, source)),
  writeFile: (path: string, data: unknown, source: AssetSource): Promise<void> =>
    ask((assets) => assets.writeFile(path, data, source)),

  getFileSourcePath: (publicationId: string, name: string, assetType: AssetType): Promise<string> =>
    ask((assets) => assets.getFileSourcePath(publicationId, name, assetType)),
  getAudioSourcePath: (publicationId: string, paraId: string): Promise<string> =>
    ask((assets) => assets.getFileSourcePath(publicationId, paraId, AssetTypes.AUDIO)),
  getCoverPath: (publicationId: string, size: CoverSize): Promise<string> =>
    ask((assets) => assets.getFileSourcePath(publicationId, createCoverName(size), AssetTypes.COVER)),

  /** For lists: without asking where the files of the publication lie. */
  async buildBookCoverPath(
    publicationId: string,
    covers: CoverMap | undefined,
    size: CoverSize,
    source: AssetSource,
    { fileFormat }: { fileFormat?: string } = {},
  ): Promise<string> {
    await started.promise
    const file = covers?.[`${createCoverName(size)}${fileFormat ?? coverExtension}`]
    if (file) {
      const access = { path: `${publicationId}/${file}`, source }
      return FilesHandling.createFileSourcePath(access, ReadOptionsHelper.getBinaryOptions())
    }
    logger.warn(`${publicationId} doesn't have a cover`)
    return ''
  },

  getRealFileName: (publicationId: string, logicalName: string): Promise<string> =>
    ask((assets) => assets.getRealFileName(publicationId, logicalName)),
  getAssetSource: (publicationId: string, assetType: AssetType): Promise<AssetSource> =>
    ask((assets) => assets.getAssetSource(publicationId, assetType)),
  getMapperById: (publicationId: string): Promise<AssetMapper> =>
    ask((assets) => assets.getMapperById(publicationId)),
  getPublicationTrackingItemView: (publicationId: string): Promise<PublicationTrackingItemView> =>
    ask((assets) => assets.getPublicationTrackingItemView(publicationId)),

  async isAvailable(source: AssetSource): Promise<boolean> {
    await started.promise
    return FilesHandling.isAvailable({ source })
  },
  fileTransportAvailable: (): Promise<boolean> => ask((assets) => assets.fileTransportAvailable()),
  async checkInternalMemory(source: AssetSource, excludedNames?: string[]): Promise<StorageSizes> {
    await started.promise
    return FilesHandling.getInternalMemory(source, excludedNames)
  },

  getAssetNameContentList: async (hasAudio: boolean): Promise<AssetType[]> =>
    getAssetNameContentList(hasAudio),
  getAssetNameAudioList: async (): Promise<AssetType[]> => getAssetNameAudioList(),
  getAssetNameList: async (hasAudio: boolean): Promise<AssetType[]> => getAssetNameList(hasAudio),

  switchAssetInfo: (publicationId: string, a: string, b: string, assetType: AssetType): Promise<void> =>
    ask((assets) => assets.switchAssetInfo(publicationId, a, b, assetType)),
  replaceAssetInfo: (publicationId: string, sourceId: string, targetId: string): Promise<void> =>
    ask((assets) => assets.replaceAssetInfo(publicationId, sourceId, targetId)),
  removeAssetInfo: (publicationId: string, paraId: string): Promise<void> =>
    ask((assets) => assets.removeAssetInfo(publicationId, paraId)),
  deleteAssetFile: (publicationId: string, name: string, assetType: AssetType): Promise<void> =>
    ask((assets) => assets.deleteAssetFile(publicationId, name, assetType)),

  isAssetDownloaded: (publicationId: string, assetType: AssetType): Promise<boolean> =>
    ask((assets) => assets.isAssetDownloaded(publicationId, assetType)),
  /** A type is valid when all its files lie in one of the sources and hold something. */
  checkPublicationAssetsOnSources: (
    publicationId: string,
    assetTypes: AssetType[],
    sources: AssetSource[],
  ): Promise<{ assetName: AssetType; valid: boolean }[]> =>
    ask((assets) => assets.checkPublicationAssetsOnSources(publicationId, assetTypes, sources)),

  // Wishes that outlive the application: what fails goes on with the next start, or when the network is back.
  downloadPublication: (publicationId: string): Promise<void> =>
    ask(({ downloads }) => downloads?.downloadPublication(publicationId)),
  downloadAsset: (publicationId: string, assetType: AssetType): Promise<void> =>
    ask(({ downloads }) => downloads?.downloadAsset(publicationId, assetType)),
  /** Never fails; tells of each publication when nothing more of it comes now. */
  resumeDownloadIfNeeded: (tellEnd: (publicationId: string) => void = () => undefined): Promise<void> =>
    ask(({ downloads }) => downloads?.resume(tellEnd)).catch((error) =>
      logger.warn(`No download goes on: ${error}`),
    ),
  /** The asset types of a publication that are still wanted. */
  async getAssetQueueById(publicationId: string): Promise<AssetType[]> {
    return (await loadQueue()).getAssetNames(publicationId)
  },
  async isPublicationInQueue(publicationId: string): Promise<boolean> {
    return (await loadQueue()).isPublicationInQueue(publicationId)
  },

  /** Withdraws what is on its way, and removes what has come. */
  cancelDownload: (publicationId: string): Promise<void> =>
    ask(({ downloads }) => downloads?.cancelDownload(publicationId)),
  cancelDownloadingAsset: (publicationId: string, assetType: AssetType): Promise<void> =>
    ask(({ downloads }) => downloads?.cancelDownloadingAsset(publicationId, assetType)),
  updatePublication: (publicationId: string, excludedAssets?: AssetType[]): Promise<unknown> =>
    ask(({ downloads }) => downloads?.updatePublication(publicationId, excludedAssets)),
  /** The version on the device stays. */
  cancelUpdate: (publicationId: string): Promise<void> =>
    ask(({ downloads }) => downloads?.cancelUpdate(publicationId)),
  removePublication: (publicationId: string): Promise<void> =>
    ask(({ downloads }) => downloads?.removePublication(publicationId)),
  removeAssets: (publicationId: string, assetTypes: AssetType[]): Promise<void> =>
    ask(({ downloads }) => downloads?.removeAssets(publicationId, assetTypes)),
  /** Gives the publications that somebody saves meanwhile: they stay. */
  removeAll: (source: AssetSource, keptPublicationIds?: string[]): Promise<string[]> =>
    ask(({ downloads }) => downloads?.removeAll(source, keptPublicationIds) ?? []),

  /** A second listener with the same id replaces the first. */
  addChangeListener: (
    publicationId: string,
    listener: AssetChangeListener,
    listenerId: string,
  ): Promise<void> =>
    ask(({ downloads }) => downloads?.addChangeListener(publicationId, listener, listenerId)),
  removeDownloadListener: (publicationId: string, listenerId: string): Promise<void> =>
    ask(({ downloads }) => downloads?.removeDownloadListener(publicationId, listenerId)),
}
