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
import { withLock } from '@/platform/withLock'

/** In ms: a burst of small files writes the table once. */
const SAVE_PAUSE = 1000

const logger = getLogger('DeviceCopy')

/** Whether the whole text of the publication lies on the device. */
export const hasWholeText = (item: PublicationTrackingItem): boolean =>
  getAssetNameContentList(item.isAudioPublication).every((type) =>
    item.isAssetAvailable(type, AssetSources.FS),
  )

/**
 * The folder of a publication on this device, shared by all who read, fetch and remove. A file is stored before the
 * table names it, and leaves the table before it is deleted; the file map comes last and goes first. So a folder
 * with a map is a readable book whenever the application ends.
 */
export class DeviceCopy {
  readonly table = new ContentTable({}, AssetSources.FS)
  hasMap = false
  /** Stored files that the table on the device does not name yet, with their sizes. */
  private readonly unsaved = new Map<string, number>()
  private readonly inTurn = createQueue()
  private isSaveDue = false

  constructor(private readonly publicationId: string) {}

  /** Takes over what other tabs have changed. */
  read(): Promise<void> {
    return this.inTurn(() => this.refresh())
  }

  /** Gives the file map of the folder, and learns whether it can be read by. */
  readMaps(read: () => Promise<FileMap[]>): Promise<FileMap[]> {
    return this.inTurn(async () => {
      const [fileMaps] = await Promise.all([read(), this.refresh()])
      const { publicationId: id, table } = this
      // A damaged table counts as empty, and then the map leads nowhere.
      this.hasMap = fileMaps.some(
        (fileMap) =>
          isValidMap(fileMap) && hasWholeText(new PublicationTrackingItem(id, fileMap, fileMap, [table])),
      )
      return fileMaps
    })
  }

  addFile(hash: string, size: number): void {
    this.table.addFile(hash, size)
    this.unsaved.set(hash, size)
    if (this.isSaveDue) return
    this.isSaveDue = true
    setTimeout(() => {
      this.isSaveDue = false
      // Whoever fetches the files saves once more at the end, and hears of it.
      this.save().catch((error) => logger.warn(`The table of ${this.publicationId} is not saved: ${error}`))
    }, SAVE_PAUSE)
  }

  save(): Promise<void> {
    return this.change(async () => {
      if (this.unsaved.size) await this.writeTable()
    })
  }

  /** Makes a readable book of the files when its whole text is there. */
  complete(item: PublicationTrackingItem): Promise<boolean> {
    return this.change(async () => {
      this.table.updateAssetInfo(item.mapper.getAssetInfo())
      if (this.unsaved.size) await this.writeTable()
      if (!hasWholeText(item)) return false
      const isThere = this.hasMap && item.getFileMapSource() === AssetSources.FS
      if (!isThere)
        await FilesHandling.writeFile(this.locate(AssetFileNames.fileMapName), item.fileMap.original)
      this.hasMap = true
      return true
    })
  }

  /** With the map when the publication cannot be read without them. */
  remove(hashes: readonly string[], isTextIncomplete: boolean): Promise<void> {
    return this.change(async () => {
      if (isTextIncomplete) await this.removeMap()
      const removed = hashes.filter((hash) => this.table.hasFile(hash))
      removed.forEach((hash) => this.table.removeFile(hash, 0))
      if (!this.table.getFiles().length) return this.removeFolder()
      const deleteFiles = () => Promise.all(hashes.map((hash) => FilesHandling.removeFile(this.locate(hash))))
      const isNamedOnDevice = removed.filter((hash) => !this.unsaved.delete(hash)).length > 0
      try {
        if (isNamedOnDevice) await this.writeTable()
      } catch (error) {
        if (!isDeviceFull(error)) throw error
        // Without any room not even a shorter table can be written.
        await deleteFiles()
        await this.writeTable()
      }
      await deleteFiles()
    })
  }

  removeAll(): Promise<void> {
    return this.change(() => this.removeFolder())
  }

  private async removeFolder(): Promise<void> {
    await this.removeMap()
    await FilesHandling.removeFile(this.locate(AssetFileNames.contentsTable))
    this.unsaved.clear()
    this.table.replace({})
    await FilesHandling.removeFile({ path: this.publicationId, source: AssetSources.FS })
  }

  private async removeMap(): Promise<void> {
    this.hasMap = false
    await FilesHandling.removeFile(this.locate(AssetFileNames.fileMapName))
  }

  /** Reads, changes and writes in one step: tabs share the folder. */
  private change<T>(edit: () => Promise<T>): Promise<T> {
    return this.inTurn(() =>
      withLock(`publication ${this.publicationId}`, async () => {
        await this.refresh()
        return edit()
      }),
    )
  }

  private async refresh(): Promise<void> {
    let content: Partial<ContentTableFile> = {}
    try {
      const access = this.locate(AssetFileNames.contentsTable)
      content = (await FilesHandling.readFile(access, ReadOptionsHelper.getParsedJsonOptions())) as object
      this.table.replace(content)
    } catch (failure) {
      reportReadFailure(failure as FileSystemError, 'get error on read content table error:')
      this.table.replace({})
    }
    for (const [hash, size] of this.unsaved) this.table.addFile(hash, size)
  }

  private async writeTable(): Promise<void> {
    const written = [...this.unsaved.keys()]
    await FilesHandling.writeFile(this.locate(AssetFileNames.contentsTable), this.table.toJson())
    written.forEach((hash) => this.unsaved.delete(hash))
  }

  private locate(name: string) {
    return { path: `${this.publicationId}/${name}`, source: AssetSources.FS }
  }
}
