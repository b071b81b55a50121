import { LocalCopy } from '@/assets/downloads/LocalCopy'
import { PublicationDownloads } from '@/assets/downloads/PublicationDownloads'
import { QueuedDownloads } from '@/assets/downloads/QueuedDownloads'
import type { FileSystemError } from '@/assets/files/createFileSystemError'
import { FilesHandling } from '@/assets/files/FilesHandling'
import { ReadOptionsHelper, refusalStatuses } from '@/assets/files/ReadOptions'
import { isWebPage } from '@/assets/files/isWebPage'
import { reportReadFailure } from '@/assets/files/reportReadFailure'
import { chooseFileMaps } from '@/assets/publication/chooseFileMaps'
import { ContentTable } from '@/assets/publication/ContentTable'
import type { FileMap } from '@/assets/publication/FileMap'
import { PublicationTrackingItem } from '@/assets/publication/PublicationTrackingItem'
import type { PublicationTrackingItemView } from '@/assets/publication/PublicationTrackingItemView'
import { parseFileMap, removeUnusedFiles } from '@/assets/publication/parseFileMap'
import { AbstractAssetReader } from '@/assets/reading/AbstractAssetReader'
import { createRemoteFileMapPath } from '@/assets/reading/createRemoteFileMapPath'
import { isCompilationId } from '@/assets/reading/isCompilationId'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { AssetFileNames } from '@/core/constants/files/AssetFileNames'
import { type AssetSource, AssetSources } from '@/core/constants/files/AssetSources'
import { type AssetType, AssetTypes } from '@/core/constants/files/AssetTypes'
import { getLogger } from '@/core/logging/Logger'

const { FS, FS_TEMP, LOCAL_DB, REMOTE } = AssetSources

const logger = getLogger('LocalAssetReader')

/** Reads files from the device if they are downloaded, otherwise from the server. */
export class LocalAssetReader extends AbstractAssetReader {
  override readonly downloads = new QueuedDownloads(new PublicationDownloads(this))
  protected readonly sources = [FS, LOCAL_DB, REMOTE]
  protected override readonly temporarySource = FS_TEMP
  protected readonly useCache = true
  private readonly localCopies = new Map<string, LocalCopy>()

  /** The fields of the returned object are only valid after `getTrackingItem`, which loads them. */
  getLocalCopy(publicationId: string): LocalCopy {
    const copy = this.localCopies.get(publicationId) ?? new LocalCopy(publicationId)
    this.localCopies.set(publicationId, copy)
    return copy
  }

  /**
   * Reads an audio file, and downloads it again if it is a web page: earlier versions could store the sign-in page of a
   * public network instead of the audio.
   */
  override async readAudioFile(publicationId: string, paraId: string): Promise<Blob> {
    const audio = await super.readAudioFile(publicationId, paraId)
    if (!(await isWebPage(audio))) return audio
    const item = await this.getTrackingItem(publicationId)
    const logicalName = this.createFullFileName(paraId, AssetTypes.AUDIO)
    const newAudio = await FilesHandling.readFile(
      { path: item.createDownloadFilePath(logicalName), source: REMOTE },
      { ...ReadOptionsHelper.getAudioBlobOptions(), transport: { expectedStatuses: refusalStatuses } },
    )
    const storedName = item.getFileRealFileName(logicalName)
    const path = item.createFilePath(storedName)
    // The audio can be played even if it cannot be stored.
    await FilesHandling.writeFile({ path, source: FS }, newAudio).catch((error) =>
      logger.warn(`The web page that is stored as ${path} was not replaced by the audio: ${error}`),
    )
    return newAudio
  }

  /** Files of an unfinished download do not count, because they cannot be opened without the server. */
  override async isAssetDownloaded(publicationId: string, assetType: AssetType): Promise<boolean> {
    const item = await this.getTrackingItem(publicationId)
    return this.getLocalCopy(publicationId).isReadable && item.isAssetAvailable(assetType, FS)
  }

  override async getAssetSource(publicationId: string, assetType: AssetType): Promise<AssetSource> {
    const source = await super.getAssetSource(publicationId, assetType)
    return source === FS && !this.getLocalCopy(publicationId).isReadable ? REMOTE : source
  }

  override async getPublicationTrackingItemView(publicationId: string): Promise<PublicationTrackingItemView> {
    const view = await super.getPublicationTrackingItemView(publicationId)
    if (this.getLocalCopy(publicationId).isReadable) return view
    // `progress` stays below `totalFiles`, so that an unfinished download does not look complete.
    const progress = Math.max(0, Math.min(view.progress, view.totalFiles - 1))
    return { ...view, isContentDownloaded: false, isAudioDownloaded: false, progress }
  }

  protected async loadTrackingItem(publicationId: string, forced: boolean): Promise<PublicationTrackingItem> {
    const copy = this.getLocalCopy(publicationId)
    const isCompilation = isCompilationId(publicationId)
    // Starts before the device is read, so that both happen at the same time.
    const remoteRequest = forced ? this.listRemoteFileMaps(publicationId) : undefined
    const [downloadedMaps, compilationMaps, compilationTables] = await Promise.all([
      copy.loadFileMaps(() => this.listLocalFileMaps(publicationId, FS)),
      isCompilation ? this.listLocalFileMaps(publicationId, LOCAL_DB) : [],
      isCompilation ? this.listCompilationTables(publicationId) : [],
    ])
    const tables = [copy.table, ...compilationTables]
    const localMaps = [...(copy.isReadable ? downloadedMaps : []), ...compilationMaps]
    const needsRemoteMaps = forced || !localMaps.length
    const remoteMaps = needsRemoteMaps ? await (remoteRequest ?? this.listRemoteFileMaps(publicationId)) : []
    // The file map of an unfinished download is only used if there is no other.
    const choice = chooseFileMaps([...localMaps, ...remoteMaps]) ?? chooseFileMaps(downloadedMaps)
    if (!choice) {
      const message = `Did not find valid readFileMap for publication with bookId:${publicationId}`
      throw Object.assign(new Error(message), { type: ErrorTypes.READ_FILE_MAP_ERROR })
    }
    const item = new PublicationTrackingItem(publicationId, choice.readMap, choice.updateMap, tables)
    // Obsolete files can only be recognised when the newest version is known.
    if (forced && (remoteMaps.length || compilationMaps.length)) this.downloads.removeObsoleteFiles(item)
    return item
  }

  /** Returns a list with the file map, or an empty list if the file map cannot be read. */
  private async listLocalFileMaps(publicationId: string, source: AssetSource): Promise<FileMap[]> {
    try {
      return [await this.readFileMap(`${publicationId}/${AssetFileNames.fileMapName}`, source)]
    } catch (failure) {
      reportReadFailure(failure as FileSystemError, 'get error on read map source error: ')
      return []
    }
  }

  /** Returns a list with the file map of the server, or an empty list if it cannot be loaded. */
  private async listRemoteFileMaps(publicationId: string): Promise<FileMap[]> {
    if (isCompilationId(publicationId)) return []
    return this.readFileMap(createRemoteFileMapPath(publicationId), REMOTE).then(
      (fileMap) => [fileMap],
      () => [],
    )
  }

  private async readFileMap(path: string, source: AssetSource): Promise<FileMap> {
    const original = await FilesHandling.readFile({ path, source }, ReadOptionsHelper.getParsedJsonOptions())
    return { ...removeUnusedFiles(parseFileMap(original, source), this.coverExtension), original }
  }

  /** Returns a list with the contents table, or an empty list if the table cannot be read. */
  private async listCompilationTables(publicationId: string): Promise<ContentTable[]> {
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
