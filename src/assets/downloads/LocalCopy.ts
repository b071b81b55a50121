import type { FileSystemError } from '@/assets/files/createFileSystemError'
import { FilesHandling } from '@/assets/files/FilesHandling'
import { isDeviceFull } from '@/assets/files/isDeviceFull'
import { ReadOptionsHelper } from '@/assets/files/ReadOptions'
import { reportReadFailure } from '@/assets/files/reportReadFailure'
import { isValidMap } from '@/assets/publication/AssetInfo'
import { type ContentTableFile, ContentTable } from '@/assets/publication/ContentTable'
import type { FileMap } from '@/assets/publication/FileMap'
import { PublicationTrackingItem } from '@/assets/publication/PublicationTrackingItem'
import { getAssetNameContentList } from '@/assets/reading/assetNames'
import { AssetFileNames } from '@/core/constants/files/AssetFileNames'
import { AssetSources } from '@/core/constants/files/AssetSources'
import { getLogger } from '@/core/logging/Logger'
import { createQueue } from '@/core/utilities/createQueue'
import { runWithLock } from '@/platform/runWithLock'

/** In ms: during a download, the contents table is written at most once in this time. */
const SAVE_DELAY = 1000

const logger = getLogger('LocalCopy')

/** Returns whether all text files of the publication are on the device. Its audio files may be missing. */
export const hasWholeText = (item: PublicationTrackingItem): boolean =>
  getAssetNameContentList(item.isAudioPublication).every((type) =>
    item.isAssetAvailable(type, AssetSources.FS),
  )

/**
 * The folder of a publication on this device. Reading, downloading and deleting share one instance. Its fields are only
 * valid after `loadFileMaps`, which `LocalAssetReader` calls whenever it loads the publication's tracking item.
 *
 * The application can be closed at any time, so the order of changes matters. A file is stored before it is added to
 * the contents table, and removed from the table before it is deleted. The file map is written last and deleted first.
 * Therefore a folder with a file map always contains a readable publication.
 */
export class LocalCopy {
  /** The files in the folder. */
  readonly table = new ContentTable({}, AssetSources.FS)
  /** Whether the publication can be opened from the device: the file map is valid and the text is complete. */
  isReadable = false
  /** Sizes of stored files that are not saved in the table yet, by hash. */
  private readonly unsavedFiles = new Map<string, number>()
  private readonly runInTurn = createQueue()
  private isSaveScheduled = false

  constructor(private readonly publicationId: string) {}

  /** Loads the contents table again, because another tab may have changed it. Does not update `isReadable`. */
  reload(): Promise<void> {
    return this.runInTurn(() => this.reloadTable())
  }

  /** Returns the file maps that `read` loads from the device, and updates `isReadable`. */
  loadFileMaps(read: () => Promise<FileMap[]>): Promise<FileMap[]> {
    return this.runInTurn(async () => {
      const [fileMaps] = await Promise.all([read(), this.reloadTable()])
      const { publicationId: id, table } = this
      // A damaged table counts as empty. Then the publication is not readable, although there is a file map.
      this.isReadable = fileMaps.some(
        (fileMap) =>
          isValidMap(fileMap) && hasWholeText(new PublicationTrackingItem(id, fileMap, fileMap, [table])),
      )
      return fileMaps
    })
  }

  addFile(hash: string, size: number): void {
    this.table.addFile(hash, size)
    this.unsavedFiles.set(hash, size)
    if (this.isSaveScheduled) return
    this.isSaveScheduled = true
    setTimeout(() => {
      this.isSaveScheduled = false
      // This failure is only worth a warning, because the table is saved again at the end of the download.
      this.saveTable().catch((error) =>
        logger.warn(`The contents table of ${this.publicationId} was not saved: ${error}`),
      )
    }, SAVE_DELAY)
  }

  saveTable(): Promise<void> {
    return this.runLocked(async () => {
      if (this.unsavedFiles.size) await this.writeTable()
    })
  }

  /**
   * Saves the table and, if the text is complete, the file map. Returns whether the publication can now be read from
   * the device.
   */
  saveTableAndFileMap(item: PublicationTrackingItem): Promise<boolean> {
    return this.runLocked(async () => {
      this.table.updateAssetInfo(item.mapper.getAssetInfo())
      if (this.unsavedFiles.size) await this.writeTable()
      if (!hasWholeText(item)) return false
      const isMapStored = this.isReadable && item.getFileMapSource() === AssetSources.FS
      if (!isMapStored)
        await FilesHandling.writeFile(this.toFileAccess(AssetFileNames.fileMapName), item.fileMap.original)
      this.isReadable = true
      return true
    })
  }

  /** Deletes files. With `removesText`, the file map is deleted too, because the publication is no longer readable. */
  removeFiles(hashes: readonly string[], { removesText = false } = {}): Promise<void> {
    return this.runLocked(async () => {
      if (removesText) await this.removeFileMap()
      const removed = hashes.filter((hash) => this.table.hasFile(hash))
      // The sizes are unknown here, so the total size in the table stays too high.
      removed.forEach((hash) => this.table.removeFile(hash, 0))
      if (!this.table.getFiles().length) return this.removeFolder()
      const deleteFiles = () =>
        Promise.all(hashes.map((hash) => FilesHandling.removeFile(this.toFileAccess(hash))))
      // The stored table does not list the unsaved files yet.
      const isStoredTableOutdated = removed.some((hash) => !this.unsavedFiles.has(hash))
      removed.forEach((hash) => this.unsavedFiles.delete(hash))
      try {
        if (isStoredTableOutdated) await this.writeTable()
      } catch (error) {
        if (!isDeviceFull(error)) throw error
        // On a full device, even a shorter table can only be written after files have been deleted.
        await deleteFiles()
        await this.writeTable()
      }
      await deleteFiles()
    })
  }

  removeAll(): Promise<void> {
    return this.runLocked(() => this.removeFolder())
  }

  private async removeFolder(): Promise<void> {
    await this.removeFileMap()
    await FilesHandling.removeFile(this.toFileAccess(AssetFileNames.contentsTable))
    this.unsavedFiles.clear()
    this.table.replaceContent({})
    await FilesHandling.removeFile({ path: this.publicationId, source: AssetSources.FS })
  }

  private async removeFileMap(): Promise<void> {
    this.isReadable = false
    await FilesHandling.removeFile(this.toFileAccess(AssetFileNames.fileMapName))
  }

  /** Loads the changes of other tabs, and then runs `edit`. Until it ends, no other tab can change the folder. */
  private runLocked<T>(edit: () => Promise<T>): Promise<T> {
    return this.runInTurn(() =>
      runWithLock(`publication ${this.publicationId}`, async () => {
        await this.reloadTable()
        return edit()
      }),
    )
  }

  private async reloadTable(): Promise<void> {
    try {
      const access = this.toFileAccess(AssetFileNames.contentsTable)
      const content = await FilesHandling.readFile(access, ReadOptionsHelper.getParsedJsonOptions())
      this.table.replaceContent(content as Partial<ContentTableFile>)
    } catch (failure) {
      reportReadFailure(failure as FileSystemError, 'get error on read content table error:')
      this.table.replaceContent({})
    }
    for (const [hash, size] of this.unsavedFiles) this.table.addFile(hash, size)
  }

  private async writeTable(): Promise<void> {
    const writtenHashes = [...this.unsavedFiles.keys()]
    await FilesHandling.writeFile(this.toFileAccess(AssetFileNames.contentsTable), this.table.toJson())
    writtenHashes.forEach((hash) => this.unsavedFiles.delete(hash))
  }

  private toFileAccess(name: string) {
    return { path: `${this.publicationId}/${name}`, source: AssetSources.FS }
  }
}
