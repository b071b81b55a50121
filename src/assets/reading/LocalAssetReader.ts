import type { FileSystemError } from '@/assets/files/createFileSystemError'
import { FilesHandling } from '@/assets/files/FilesHandling'
import { ReadOptionsHelper } from '@/assets/files/ReadOptions'
import { createAssetInfo } from '@/assets/publication/AssetInfo'
import { chooseFileMaps } from '@/assets/publication/chooseFileMaps'
import { ContentTable } from '@/assets/publication/ContentTable'
import type { FileMap } from '@/assets/publication/FileMap'
import { PublicationTrackingItem } from '@/assets/publication/PublicationTrackingItem'
import { keepUsedFiles, readFileMap } from '@/assets/publication/readFileMap'
import { AbstractAssetReader } from '@/assets/reading/AbstractAssetReader'
import { createServerMapPath } from '@/assets/reading/createServerMapPath'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { AssetFileNames } from '@/core/constants/files/AssetFileNames'
import { type AssetSource, AssetSources } from '@/core/constants/files/AssetSources'
import { FileErrorCodes } from '@/core/constants/files/FileErrorCodes'
import { getLogger } from '@/core/logging/Logger'

const logger = getLogger('LocalAssetReader')

const isCompilation = (publicationId: string): boolean => publicationId.includes('compilation')

/** Most publications are not on the device, and some browsers keep no files. */
function reportFailure(failure: FileSystemError & { type?: string }, message: string): void {
  if (failure.code === FileErrorCodes.MISSING_FILE_CODE) return
  if (failure.type === ErrorTypes.FS_UNAVAILABLE) logger.warn(failure.message)
  else logger.error(`${message}${failure}`)
}

/** Reads each file from where it lies now: from the device when it is there. */
export class LocalAssetReader extends AbstractAssetReader {
  protected readonly sources = [AssetSources.FS, AssetSources.LOCAL_DB, AssetSources.REMOTE]
  protected override readonly temporarySource = AssetSources.FS_TEMP
  protected readonly useCache = true

  protected async prepare(publicationId: string, forced: boolean): Promise<PublicationTrackingItem> {
    const deviceSources = isCompilation(publicationId)
      ? [AssetSources.FS, AssetSources.LOCAL_DB]
      : [AssetSources.FS]
    const [fileMaps, tables] = await Promise.all([
      this.readFileMaps(publicationId, deviceSources, forced),
      Promise.all(deviceSources.map((source) => this.readContentTable(publicationId, source))),
    ])
    const choice = chooseFileMaps(fileMaps)
    if (choice) return new PublicationTrackingItem(publicationId, choice.readMap, choice.updateMap, tables)
    const message = `Did not find valid readFileMap for publication with bookId:${publicationId}`
    throw Object.assign(new Error(message), { type: ErrorTypes.READ_FILE_MAP_ERROR })
  }

  /** The server is asked only for what the device does not have, or for a newer version. */
  private async readFileMaps(
    publicationId: string,
    deviceSources: AssetSource[],
    forced: boolean,
  ): Promise<FileMap[]> {
    const serverMaps = forced ? this.readServerMap(publicationId) : undefined
    const deviceMaps = await Promise.all(
      deviceSources.map((source) => this.readDeviceMap(publicationId, source)),
    )
    const fileMaps = deviceMaps.flat()
    const isEnough = !forced && fileMaps.some((fileMap) => createAssetInfo(fileMap).isValid)
    return isEnough ? fileMaps : [...fileMaps, ...(await (serverMaps ?? this.readServerMap(publicationId)))]
  }

  private async readDeviceMap(publicationId: string, source: AssetSource): Promise<FileMap[]> {
    try {
      return [await this.readMap(`${publicationId}/${AssetFileNames.fileMapName}`, source)]
    } catch (failure) {
      reportFailure(failure as FileSystemError, 'get error on read map source error: ')
      return []
    }
  }

  private async readServerMap(publicationId: string): Promise<FileMap[]> {
    if (isCompilation(publicationId)) return []
    return this.readMap(createServerMapPath(publicationId), AssetSources.REMOTE).then(
      (fileMap) => [fileMap],
      () => [],
    )
  }

  private async readMap(path: string, source: AssetSource): Promise<FileMap> {
    const content = await FilesHandling.readFile({ path, source }, ReadOptionsHelper.getParsedJsonOptions())
    return keepUsedFiles(readFileMap(content, source), this.coverExtension)
  }

  private async readContentTable(publicationId: string, source: AssetSource): Promise<ContentTable> {
    const access = { path: `${publicationId}/${AssetFileNames.contentsTable}`, source }
    try {
      const content = await FilesHandling.readFile(access, ReadOptionsHelper.getParsedJsonOptions())
      return new ContentTable(content as object, source)
    } catch (failure) {
      reportFailure(failure as FileSystemError, 'get error on read content table error:')
      return new ContentTable({}, source)
    }
  }
}
