import type { BookMetaFile } from '@/assets/BookMetaFile'
import type { QueuedDownloads } from '@/assets/downloads/QueuedDownloads'
import { FilesHandling } from '@/assets/files/FilesHandling'
import type { FileContents } from '@/assets/files/parseFileData'
import { type ReadOptions, ReadOptionsHelper, refusalStatuses } from '@/assets/files/ReadOptions'
import type { AssetMapper } from '@/assets/publication/AssetMapper'
import type { PublicationTrackingItem } from '@/assets/publication/PublicationTrackingItem'
import type { PublicationTrackingItemView } from '@/assets/publication/PublicationTrackingItemView'
import type { AlignmentIndexFile, ByteRange, ContentIndexFile, PauseMap } from '@/assets/PublicationFiles'
import { createTrackingItemView } from '@/assets/reading/createTrackingItemView'
import { AssetFileNames } from '@/core/constants/files/AssetFileNames'
import { AssetSources, type AssetSource } from '@/core/constants/files/AssetSources'
import { type AssetType, AssetTypes } from '@/core/constants/files/AssetTypes'
import type { ReadEncoding } from '@/core/constants/files/ReadEncodings'

const AUDIO_EXTENSION = '.m4a'

/** The narration can only start when these files have been read. */
const narrationDataFiles: string[] = [AssetFileNames.alignmentMap, AssetFileNames.pauseMapFileName]

/**
 * Request options for narration files. If the server refuses one, the text can still be read, so this must not count as
 * a lost connection.
 */
const narrationTransport = { expectedStatuses: refusalStatuses }

/** The tracking item of a publication, which may still be loading, and the files that were prefetched with it. */
interface Preparation {
  item: Promise<PublicationTrackingItem>
  /** JSON files that were requested in advance, by logical name. The first read of a file removes it from here. */
  prefetched: Map<string, Promise<unknown>>
  /** The version on the device, which can be read while a newer one is requested from the server. */
  localItem?: PublicationTrackingItem
  /** True until the first check for updates, which can use the file map that `prefetchFirstFiles` has requested. */
  isJustOpened?: boolean
}

/**
 * Reads the files of publications by their logical names.
 *
 * When a publication on the device is opened, a request to the server checks for a newer version. Methods that read a
 * file use `getItemForReading`, which does not wait for the response. Methods that report or change which files are on
 * the device use `getTrackingItem`, which waits for it. So do `readBookMetaFile` and `readContentIndexes`.
 */
export abstract class AbstractAssetReader {
  /** Undefined if this reader cannot store files on the device. */
  readonly downloads?: QueuedDownloads
  protected abstract readonly sources: AssetSource[]
  /** An additional source, from which only `readLibraryFile` reads. */
  protected readonly temporarySource?: AssetSource
  /** Whether narration files from the server are cached on the device. */
  protected abstract readonly useCache: boolean
  /** By publication id. */
  private readonly preparations = new Map<string, Preparation>()

  constructor(protected readonly coverExtension: string) {}

  /**
   * Reads the file maps and creates the tracking item. With `forced`, also looks for a newer version on the server if
   * the publication is on the device.
   */
  protected abstract loadTrackingItem(
    publicationId: string,
    forced: boolean,
  ): Promise<PublicationTrackingItem>

  /** Loads the tracking item if necessary. With `forced`, it is loaded again to find a newer version on the server. */
  async initBookAssets(publicationId: string, forced = false): Promise<PublicationTrackingItem> {
    if (!forced) return this.getItemForReading(publicationId)
    const preparation = this.preparations.get(publicationId)
    if (preparation?.isJustOpened) preparation.isJustOpened = false
    else this.startPreparation(publicationId, true)
    return this.getTrackingItem(publicationId)
  }

  /** Forgets where the files of a publication are. The next method that needs this finds out again. */
  destroyTrackingItem(publicationId: string): void {
    this.preparations.delete(publicationId)
  }

  destroyAllTrackingItem(): void {
    this.preparations.clear()
  }

  /**
   * Requests the files that are needed first when the publication is opened. With `forced`, requests the newest file
   * map from the server.
   */
  async prefetchFirstFiles(publicationId: string, forced: boolean): Promise<void> {
    if (forced) this.startPreparation(publicationId, true).isJustOpened = true
    const item = forced ? this.getTrackingItem(publicationId) : this.getItemForReading(publicationId)
    // The calls above have created the preparation synchronously, unless it existed already.
    const prefetched = this.preparations.get(publicationId)?.prefetched
    const prefetch = (name: string): Promise<unknown> => {
      const file = item.then((trackingItem) => this.readJsonFromSource(trackingItem, name))
      prefetched?.set(name, file)
      // After a failure, the next read requests the file again.
      file.catch(() => prefetched?.delete(name))
      return file
    }
    await Promise.all([AssetFileNames.bookMeta, AssetFileNames.contentIndexName].map(prefetch))
    // These files are requested later, because in a long book they are large and would delay the text.
    await Promise.all(narrationDataFiles.map(prefetch))
  }

  async readBookMetaFile(publicationId: string): Promise<BookMetaFile> {
    return (await this.readJson(publicationId, AssetFileNames.bookMeta)) as BookMetaFile
  }

  async readContentIndexes(publicationId: string): Promise<ContentIndexFile> {
    return (await this.readJson(publicationId, AssetFileNames.contentIndexName)) as ContentIndexFile
  }

  bookContentByChunk(publicationId: string, range: ByteRange): Promise<ArrayBuffer> {
    const options = ReadOptionsHelper.getArrayBufferChunkOptions(range)
    return this.read(publicationId, AssetFileNames.contentFileName, options)
  }

  bookAlignmentByChunk(publicationId: string, range: ByteRange): Promise<ArrayBuffer> {
    const options = ReadOptionsHelper.getArrayBufferChunkOptions(range, this.useCache)
    return this.read(publicationId, AssetFileNames.alignmentFileName, {
      ...options,
      transport: narrationTransport,
    })
  }

  async readAlignmentIndex(publicationId: string): Promise<AlignmentIndexFile> {
    return (await this.readJson(publicationId, AssetFileNames.alignmentMap)) as AlignmentIndexFile
  }

  async readerPauseMapFile(publicationId: string): Promise<PauseMap> {
    return (await this.readJson(publicationId, AssetFileNames.pauseMapFileName)) as PauseMap
  }

  readAudioFile(publicationId: string, paraId: string): Promise<Blob> {
    // Only audio that will be cached gets the longer timeout of `getAudioBlobOptions`.
    const options = this.useCache
      ? ReadOptionsHelper.getAudioBlobOptions(true)
      : ReadOptionsHelper.getBlobOptions()
    return this.read(publicationId, this.createFullFileName(paraId, AssetTypes.AUDIO), {
      ...options,
      transport: narrationTransport,
    })
  }

  readFile(publicationId: string, logicalName: string): Promise<string> {
    return this.read(publicationId, logicalName, ReadOptionsHelper.getUtf8Options())
  }

  readFileByChunk(publicationId: string, logicalName: string, range: ByteRange): Promise<string> {
    return this.read(publicationId, logicalName, ReadOptionsHelper.getUtf8ChunkOptions(range))
  }

  /** Reads a JSON file that does not belong to a publication. */
  async readLibraryFile(path: string, source: AssetSource): Promise<unknown> {
    if (source !== this.temporarySource && !this.sources.includes(source)) {
      throw new Error(`unsuported accessType: ${source} for read readLibraryFile fileName:${path}`)
    }
    return FilesHandling.readFile({ path, source }, ReadOptionsHelper.getParsedJsonOptions())
  }

  writeFile(path: string, data: unknown, source: AssetSource): Promise<void> {
    return FilesHandling.writeFile({ path, source }, data)
  }

  async getFileSourcePath(publicationId: string, name: string, assetType: AssetType): Promise<string> {
    const item = await this.getItemForReading(publicationId)
    const file = item.locateFile(this.createFullFileName(name, assetType))
    return FilesHandling.createFileSourcePath(file, ReadOptionsHelper.getBinaryOptions())
  }

  async getRealFileName(publicationId: string, logicalName: string): Promise<string> {
    return (await this.getItemForReading(publicationId)).getFileRealFileName(logicalName)
  }

  async getAssetSource(publicationId: string, assetType: AssetType): Promise<AssetSource> {
    return (await this.getTrackingItem(publicationId)).getAssetSourceByName(assetType)
  }

  async getMapperById(publicationId: string): Promise<AssetMapper> {
    return (await this.getItemForReading(publicationId)).mapper
  }

  async getPublicationTrackingItemView(publicationId: string): Promise<PublicationTrackingItemView> {
    return createTrackingItemView(await this.getTrackingItem(publicationId))
  }

  fileTransportAvailable(): boolean {
    return this.sources.every((source) => FilesHandling.isAvailable({ source }))
  }

  // `PublicationTrackingItem` describes the following four changes. Those without `assetType` change audio files.

  async switchAssetInfo(
    publicationId: string,
    firstName: string,
    secondName: string,
    assetType: AssetType,
  ): Promise<void> {
    const item = await this.getTrackingItem(publicationId)
    const first = this.createFullFileName(firstName, assetType)
    item.switchAssetInfo(first, this.createFullFileName(secondName, assetType))
  }

  async replaceAssetInfo(publicationId: string, sourceId: string, targetId: string): Promise<void> {
    const item = await this.getTrackingItem(publicationId)
    const source = this.createFullFileName(sourceId, AssetTypes.AUDIO)
    item.replaceAssetInfo(source, this.createFullFileName(targetId, AssetTypes.AUDIO))
  }

  async removeAssetInfo(publicationId: string, paraId: string): Promise<void> {
    const item = await this.getTrackingItem(publicationId)
    item.removeAssetInfo(this.createFullFileName(paraId, AssetTypes.AUDIO))
  }

  async deleteAssetFile(publicationId: string, name: string, assetType: AssetType): Promise<void> {
    const item = await this.getTrackingItem(publicationId)
    item.deleteAssetFile(this.createFullFileName(name, assetType))
  }

  /** Returns the logical name of a file. For audio files, `name` is a paragraph id. */
  protected createFullFileName(name: string, assetType: AssetType): string {
    if (assetType === AssetTypes.AUDIO) return `${name}${AUDIO_EXTENSION}`
    const isImage = assetType === AssetTypes.COVER || assetType === AssetTypes.IMAGE
    return isImage ? `${name}${this.coverExtension}` : name
  }

  /** Returns for each asset type whether it is valid: all its files are in one of the sources, and none is empty. */
  async checkPublicationAssetsOnSources(
    publicationId: string,
    assetTypes: readonly AssetType[],
    sources: readonly AssetSource[],
  ): Promise<{ assetName: AssetType; valid: boolean }[]> {
    const item = await this.getTrackingItem(publicationId)
    const isFileValid = async (logicalName: string): Promise<boolean> => {
      const file = item.locateFile(logicalName)
      return sources.includes(file.source) && (await FilesHandling.getFileInfo(file)).size > 0
    }
    return Promise.all(
      assetTypes.map(async (assetName) => {
        const results = await Promise.all(item.getAssetsByName(assetName).map(isFileValid))
        return { assetName, valid: results.every(Boolean) }
      }),
    )
  }

  /** Returns whether all files of the type are on the device. Readers that store files override this. */
  async isAssetDownloaded(_publicationId: string, _assetType: AssetType): Promise<boolean> {
    return false
  }

  /** Loads the tracking item if necessary. If it is reloaded in the meantime, the newer one is returned. */
  async getTrackingItem(publicationId: string): Promise<PublicationTrackingItem> {
    const preparation = this.preparations.get(publicationId) ?? this.startPreparation(publicationId, false)
    await preparation.item.catch(() => undefined)
    const newest = this.preparations.get(publicationId) ?? preparation
    return newest === preparation ? preparation.item : this.getTrackingItem(publicationId)
  }

  private startPreparation(publicationId: string, forced: boolean): Preparation {
    const { localItem } = this.preparations.get(publicationId) ?? {}
    const preparation = {
      item: this.loadTrackingItem(publicationId, forced),
      prefetched: new Map(),
      localItem,
    }
    this.preparations.set(publicationId, preparation)
    preparation.item.then(
      (item) => {
        preparation.localItem = item.getFileMapSource() === AssetSources.FS ? item : undefined
      },
      () => {
        if (this.preparations.get(publicationId) === preparation) this.preparations.delete(publicationId)
      },
    )
    return preparation
  }

  /** Returns the version on the device, if there is one, without waiting for the server. */
  private async getItemForReading(publicationId: string): Promise<PublicationTrackingItem> {
    return this.preparations.get(publicationId)?.localItem ?? this.getTrackingItem(publicationId)
  }

  private async read<Encoding extends ReadEncoding>(
    publicationId: string,
    logicalName: string,
    options: ReadOptions<Encoding>,
  ): Promise<FileContents[Encoding]> {
    const item = await this.getItemForReading(publicationId)
    return FilesHandling.readFile(item.locateFile(logicalName), options)
  }

  private async readJsonFromSource(item: PublicationTrackingItem, logicalName: string): Promise<unknown> {
    const isNarrationData = narrationDataFiles.includes(logicalName)
    const options = ReadOptionsHelper.getParsedJsonOptions(this.useCache && isNarrationData)
    const transport = isNarrationData ? narrationTransport : undefined
    return FilesHandling.readFile(item.locateFile(logicalName), { ...options, transport })
  }

  /** Returns the prefetched file, or reads it if there is none. */
  private async readJson(publicationId: string, logicalName: string): Promise<unknown> {
    const prefetched = this.preparations.get(publicationId)?.prefetched
    const file = prefetched?.get(logicalName)
    prefetched?.delete(logicalName)
    if (file) return file
    // Narration must start quickly, so it does not wait for a newer version from the server.
    const isNarrationData = narrationDataFiles.includes(logicalName)
    const item = await (isNarrationData
      ? this.getItemForReading(publicationId)
      : this.getTrackingItem(publicationId))
    return this.readJsonFromSource(item, logicalName)
  }
}
