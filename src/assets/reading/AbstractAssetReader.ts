import type { BookMetaFile } from '@/assets/BookMetaFile'
import type { QueuedDownloads } from '@/assets/downloads/QueuedDownloads'
import { FilesHandling } from '@/assets/files/FilesHandling'
import type { FileContents } from '@/assets/files/parseFileData'
import { type ReadOptions, ReadOptionsHelper, refusals } from '@/assets/files/ReadOptions'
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
/** In ms: for so long the look for updates that follows an opening takes what that one was told. */
const FRESH_FOR = 60_000

/** Without them no voice begins. */
const narrationLists: string[] = [AssetFileNames.alignmentMap, AssetFileNames.pauseMapFileName]

/** Of the narration: without it the text is read on. */
const voiceTransport = { answers: refusals }

interface Preparation {
  item: Promise<PublicationTrackingItem>
  /** Files that were asked for before anybody reads them; whoever does takes them away. */
  ahead: Map<string, Promise<unknown>>
  /** A version on the device is read on while the server is asked for a newer one. */
  onDevice?: PublicationTrackingItem
  /** When an opening has asked the server for it. */
  askedAt?: number
}

/** Reads the files of publications by their logical names. */
export abstract class AbstractAssetReader {
  /** Only where files can be kept on the device. */
  readonly downloads?: QueuedDownloads
  protected abstract readonly sources: AssetSource[]
  protected readonly temporarySource?: AssetSource
  /** Whether files of the narration are kept on the device for the next time. */
  protected abstract readonly useCache: boolean
  private readonly preparations = new Map<string, Preparation>()

  constructor(protected readonly coverExtension: string) {}

  /** Finds out where the files of the publication lie; `forced` also whether the server has newer ones. */
  protected abstract prepare(publicationId: string, forced: boolean): Promise<PublicationTrackingItem>

  async initBookAssets(publicationId: string, forced = false): Promise<PublicationTrackingItem> {
    if (!forced) return this.getReadItem(publicationId)
    const { askedAt = -Infinity } = this.preparations.get(publicationId) ?? {}
    if (performance.now() - askedAt > FRESH_FOR) this.startPreparation(publicationId, true)
    return this.getTrackingItem(publicationId)
  }

  destroyTrackingItem(publicationId: string): void {
    this.preparations.delete(publicationId)
  }

  destroyAllTrackingItem(): void {
    this.preparations.clear()
  }

  /** Asks for what an opening needs first. */
  async readAhead(publicationId: string, forced: boolean): Promise<void> {
    if (forced) this.startPreparation(publicationId, true).askedAt = performance.now()
    const item = this.initBookAssets(publicationId, forced)
    const ahead = this.preparations.get(publicationId)?.ahead
    const read = (name: string): Promise<unknown> => {
      const file = item.then((found) => this.readJson(found, name))
      ahead?.set(name, file)
      // What was lost is asked for anew.
      file.catch(() => ahead?.delete(name))
      return file
    }
    await Promise.all([AssetFileNames.bookMeta, AssetFileNames.contentIndexName].map(read))
    // Beside the index those of a long book would hold up its text.
    await Promise.all(narrationLists.map(read))
  }

  async readBookMetaFile(publicationId: string): Promise<BookMetaFile> {
    return (await this.takeJson(publicationId, AssetFileNames.bookMeta)) as BookMetaFile
  }

  async readContentIndexes(publicationId: string): Promise<ContentIndexFile> {
    return (await this.takeJson(publicationId, AssetFileNames.contentIndexName)) as ContentIndexFile
  }

  bookContentByChunk(publicationId: string, range: ByteRange): Promise<ArrayBuffer> {
    const options = ReadOptionsHelper.getArrayBufferChunkOptions(range)
    return this.read(publicationId, AssetFileNames.contentFileName, options)
  }

  bookAlignmentByChunk(publicationId: string, range: ByteRange): Promise<ArrayBuffer> {
    const options = ReadOptionsHelper.getArrayBufferChunkOptions(range, this.useCache)
    return this.read(publicationId, AssetFileNames.alignmentFileName, {
      ...options,
      transport: voiceTransport,
    })
  }

  async readAlignmentIndex(publicationId: string): Promise<AlignmentIndexFile> {
    return (await this.takeJson(publicationId, AssetFileNames.alignmentMap)) as AlignmentIndexFile
  }

  async readerPauseMapFile(publicationId: string): Promise<PauseMap> {
    return (await this.takeJson(publicationId, AssetFileNames.pauseMapFileName)) as PauseMap
  }

  readAudioFile(publicationId: string, paraId: string): Promise<Blob> {
    const options = this.useCache
      ? ReadOptionsHelper.getAudioBlobOptions(true)
      : ReadOptionsHelper.getBlobOptions()
    return this.read(publicationId, this.createFullFileName(paraId, AssetTypes.AUDIO), {
      ...options,
      transport: voiceTransport,
    })
  }

  readFile(publicationId: string, logicalName: string): Promise<string> {
    return this.read(publicationId, logicalName, ReadOptionsHelper.getUtf8Options())
  }

  readFileByChunk(publicationId: string, logicalName: string, range: ByteRange): Promise<string> {
    return this.read(publicationId, logicalName, ReadOptionsHelper.getUtf8ChunkOptions(range))
  }

  /** A JSON file that belongs to no publication. */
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
    const item = await this.getReadItem(publicationId)
    const file = item.locateFile(this.createFullFileName(name, assetType))
    return FilesHandling.createFileSourcePath(file, ReadOptionsHelper.getBinaryOptions())
  }

  async getRealFileName(publicationId: string, logicalName: string): Promise<string> {
    return (await this.getReadItem(publicationId)).getFileRealFileName(logicalName)
  }

  async getAssetSource(publicationId: string, assetType: AssetType): Promise<AssetSource> {
    return (await this.getTrackingItem(publicationId)).getAssetSourceByName(assetType)
  }

  async getMapperById(publicationId: string): Promise<AssetMapper> {
    return (await this.getReadItem(publicationId)).mapper
  }

  async getPublicationTrackingItemView(publicationId: string): Promise<PublicationTrackingItemView> {
    return createTrackingItemView(await this.getTrackingItem(publicationId))
  }

  fileTransportAvailable(): boolean {
    return this.sources.every((source) => FilesHandling.isAvailable({ source }))
  }

  async switchAssetInfo(publicationId: string, a: string, b: string, assetType: AssetType): Promise<void> {
    const item = await this.getTrackingItem(publicationId)
    item.switchAssetInfo(this.createFullFileName(a, assetType), this.createFullFileName(b, assetType))
  }

  /** Of the sound of paragraphs. */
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

  protected createFullFileName(name: string, assetType: AssetType): string {
    if (assetType === AssetTypes.AUDIO) return `${name}${AUDIO_EXTENSION}`
    const isPicture = assetType === AssetTypes.COVER || assetType === AssetTypes.IMAGE
    return isPicture ? `${name}${this.coverExtension}` : name
  }

  async checkPublicationAssetsOnSources(
    publicationId: string,
    assetTypes: readonly AssetType[],
    sources: readonly AssetSource[],
  ): Promise<{ assetName: AssetType; valid: boolean }[]> {
    const item = await this.getTrackingItem(publicationId)
    const isSound = async (logicalName: string): Promise<boolean> => {
      const file = item.locateFile(logicalName)
      return sources.includes(file.source) && (await FilesHandling.getFileInfo(file)).size > 0
    }
    return Promise.all(
      assetTypes.map(async (assetName) => {
        const results = await Promise.all(item.getAssetsByName(assetName).map(isSound))
        return { assetName, valid: results.every(Boolean) }
      }),
    )
  }

  async isAssetDownloaded(_publicationId: string, _assetType: AssetType): Promise<boolean> {
    return false
  }

  /** Prepares the publication when nobody has; who waits while it is prepared anew gets the newest. */
  async getTrackingItem(publicationId: string): Promise<PublicationTrackingItem> {
    const preparation = this.preparations.get(publicationId) ?? this.startPreparation(publicationId, false)
    await preparation.item.catch(() => undefined)
    const newest = this.preparations.get(publicationId) ?? preparation
    return newest === preparation ? preparation.item : this.getTrackingItem(publicationId)
  }

  private startPreparation(publicationId: string, forced: boolean): Preparation {
    const { onDevice } = this.preparations.get(publicationId) ?? {}
    const preparation = { item: this.prepare(publicationId, forced), ahead: new Map(), onDevice }
    this.preparations.set(publicationId, preparation)
    preparation.item.then(
      (item) => {
        preparation.onDevice = item.getFileMapSource() === AssetSources.FS ? item : undefined
      },
      () => {
        if (this.preparations.get(publicationId) === preparation) this.preparations.delete(publicationId)
      },
    )
    return preparation
  }

  private async getReadItem(publicationId: string): Promise<PublicationTrackingItem> {
    return this.preparations.get(publicationId)?.onDevice ?? this.getTrackingItem(publicationId)
  }

  private async read<Encoding extends ReadEncoding>(
    publicationId: string,
    logicalName: string,
    options: ReadOptions<Encoding>,
  ): Promise<FileContents[Encoding]> {
    const item = await this.getReadItem(publicationId)
    return FilesHandling.readFile(item.locateFile(logicalName), options)
  }

  private async readJson(item: PublicationTrackingItem, logicalName: string): Promise<unknown> {
    const isVoice = narrationLists.includes(logicalName)
    const options = ReadOptionsHelper.getParsedJsonOptions(this.useCache && isVoice)
    const transport = isVoice ? voiceTransport : undefined
    return FilesHandling.readFile(item.locateFile(logicalName), { ...options, transport })
  }

  private async takeJson(publicationId: string, logicalName: string): Promise<unknown> {
    const ahead = this.preparations.get(publicationId)?.ahead
    const file = ahead?.get(logicalName)
    ahead?.delete(logicalName)
    if (file) return file
    // The voice does not wait while the server is asked for a newer version.
    const isVoice = narrationLists.includes(logicalName)
    const item = await (isVoice ? this.getReadItem(publicationId) : this.getTrackingItem(publicationId))
    return this.readJson(item, logicalName)
  }
}
