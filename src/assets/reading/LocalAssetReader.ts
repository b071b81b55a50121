import { DeviceCopy } from '@/assets/downloads/DeviceCopy'
import { PublicationDownloads } from '@/assets/downloads/PublicationDownloads'
import { QueuedDownloads } from '@/assets/downloads/QueuedDownloads'
import type { FileSystemError } from '@/assets/files/createFileSystemError'
import { FilesHandling } from '@/assets/files/FilesHandling'
import { ReadOptionsHelper, refusals } from '@/assets/files/ReadOptions'
import { isWebPage } from '@/assets/files/isWebPage'
import { reportReadFailure } from '@/assets/files/reportReadFailure'
import { chooseFileMaps } from '@/assets/publication/chooseFileMaps'
import { ContentTable } from '@/assets/publication/ContentTable'
import type { FileMap } from '@/assets/publication/FileMap'
import { PublicationTrackingItem } from '@/assets/publication/PublicationTrackingItem'
import type { PublicationTrackingItemView } from '@/assets/publication/PublicationTrackingItemView'
import { keepUsedFiles, readFileMap } from '@/assets/publication/readFileMap'
import { AbstractAssetReader } from '@/assets/reading/AbstractAssetReader'
import { createServerMapPath } from '@/assets/reading/createServerMapPath'
import { isCompilationId } from '@/assets/reading/isCompilationId'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { AssetFileNames } from '@/core/constants/files/AssetFileNames'
import { type AssetSource, AssetSources } from '@/core/constants/files/AssetSources'
import { type AssetType, AssetTypes } from '@/core/constants/files/AssetTypes'
import { getLogger } from '@/core/logging/Logger'

const { FS, FS_TEMP, LOCAL_DB, REMOTE } = AssetSources

const logger = getLogger('LocalAssetReader')

/** Reads each file from where it lies now: from the device when it is there. */
export class LocalAssetReader extends AbstractAssetReader {
  override readonly downloads = new QueuedDownloads(new PublicationDownloads(this))
  protected readonly sources = [FS, LOCAL_DB, REMOTE]
  protected override readonly temporarySource = FS_TEMP
  protected readonly useCache = true
  private readonly copies = new Map<string, DeviceCopy>()

  getCopy(publicationId: string): DeviceCopy {
    const copy = this.copies.get(publicationId) ?? new DeviceCopy(publicationId)
    this.copies.set(publicationId, copy)
    return copy
  }

  /** A saved book may hold what a network once sent in place of a sound. */
  override async readAudioFile(publicationId: string, paraId: string): Promise<Blob> {
    const sound = await super.readAudioFile(publicationId, paraId)
    if (!(await isWebPage(sound))) return sound
    const item = await this.getTrackingItem(publicationId)
    const name = this.createFullFileName(paraId, AssetTypes.AUDIO)
    const newest = await FilesHandling.readFile(
      { path: item.createDownloadFilePath(name), source: REMOTE },
      { ...ReadOptionsHelper.getAudioBlobOptions(), transport: { answers: refusals } },
    )
    const path = item.createFilePath(item.getFileRealFileName(name))
    // It can be heard all the same.
    await FilesHandling.writeFile({ path, source: FS }, newest).catch((error) =>
      logger.warn(`A web page stays in the place of ${path}: ${error}`),
    )
    return newest
  }

  /** Files without a map are a download that has not ended: nobody could open them later. */
  override async isAssetDownloaded(publicationId: string, assetType: AssetType): Promise<boolean> {
    const item = await this.getTrackingItem(publicationId)
    return this.getCopy(publicationId).hasMap && item.isAssetAvailable(assetType, FS)
  }

  override async getAssetSource(publicationId: string, assetType: AssetType): Promise<AssetSource> {
    const source = await super.getAssetSource(publicationId, assetType)
    return source === FS && !this.getCopy(publicationId).hasMap ? REMOTE : source
  }

  override async getPublicationTrackingItemView(publicationId: string): Promise<PublicationTrackingItemView> {
    const view = await super.getPublicationTrackingItemView(publicationId)
    if (this.getCopy(publicationId).hasMap) return view
    const progress = Math.max(0, Math.min(view.progress, view.totalFiles - 1))
    return { ...view, isContentDownloaded: false, isAudioDownloaded: false, progress }
  }

  protected async prepare(publicationId: string, forced: boolean): Promise<PublicationTrackingItem> {
    const copy = this.getCopy(publicationId)
    const isCompilation = isCompilationId(publicationId)
    const newest = forced ? this.readServerMap(publicationId) : undefined
    const [deviceMaps, recordMaps, recordTables] = await Promise.all([
      copy.readMaps(() => this.readDeviceMap(publicationId, FS)),
      isCompilation ? this.readDeviceMap(publicationId, LOCAL_DB) : [],
      isCompilation ? this.readRecordTable(publicationId) : [],
    ])
    const tables = [copy.table, ...recordTables]
    const known = [...(copy.hasMap ? deviceMaps : []), ...recordMaps]
    const serverMaps = newest || !known.length ? await (newest ?? this.readServerMap(publicationId)) : []
    const choice = chooseFileMaps([...known, ...serverMaps]) ?? chooseFileMaps(deviceMaps)
    if (!choice) {
      const message = `Did not find valid readFileMap for publication with bookId:${publicationId}`
      throw Object.assign(new Error(message), { type: ErrorTypes.READ_FILE_MAP_ERROR })
    }
    const item = new PublicationTrackingItem(publicationId, choice.readMap, choice.updateMap, tables)
    if (forced && (serverMaps.length || recordMaps.length)) this.downloads.removeUnnamed(item)
    return item
  }

  private async readDeviceMap(publicationId: string, source: AssetSource): Promise<FileMap[]> {
    try {
      return [await this.readMap(`${publicationId}/${AssetFileNames.fileMapName}`, source)]
    } catch (failure) {
      reportReadFailure(failure as FileSystemError, 'get error on read map source error: ')
      return []
    }
  }

  private async readServerMap(publicationId: string): Promise<FileMap[]> {
    if (isCompilationId(publicationId)) return []
    return this.readMap(createServerMapPath(publicationId), REMOTE).then(
      (fileMap) => [fileMap],
      () => [],
    )
  }

  private async readMap(path: string, source: AssetSource): Promise<FileMap> {
    const original = await FilesHandling.readFile({ path, source }, ReadOptionsHelper.getParsedJsonOptions())
    return { ...keepUsedFiles(readFileMap(original, source), this.coverExtension), original }
  }

  private async readRecordTable(publicationId: string): Promise<ContentTable[]> {
    const access = { path: `${publicationId}/${AssetFileNames.contentsTable}`, source: LOCAL_DB }
    try {
      const content = await FilesHandling.readFile(access, ReadOptionsHelper.getParsedJsonOptions())
      return [new ContentTable(content as object, LOCAL_DB)]
    } catch (failure) {
      reportReadFailure(failure as FileSystemError, 'get error on read content table error:')
      return []
    }
  }
}
