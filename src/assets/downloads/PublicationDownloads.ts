import {
  type AssetChange,
  type AssetChangeEvent,
  AssetChangeEvents,
} from '@/assets/downloads/AssetChangeEvents'
import { ChangeListeners } from '@/assets/downloads/ChangeListeners'
import type { LocalCopy } from '@/assets/downloads/LocalCopy'
import { createCancelReason, PoolService } from '@/assets/downloads/PoolService'
import { readForDownload } from '@/assets/downloads/readForDownload'
import { type Download, runWithDownloadLock, SharedDownloads } from '@/assets/downloads/SharedDownloads'
import { FilesHandling } from '@/assets/files/FilesHandling'
import type { PublicationTrackingItem } from '@/assets/publication/PublicationTrackingItem'
import { getAssetNameContentList, getAssetNameList } from '@/assets/reading/assetNames'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { type AssetSource, AssetSources } from '@/core/constants/files/AssetSources'
import { type AssetType, AssetTypes } from '@/core/constants/files/AssetTypes'
import { getLogger } from '@/core/logging/Logger'
import { serviceWorker } from '@/platform/serviceWorker'

/** The part of `LocalAssetReader` that is needed here. Importing the class would create a circular import. */
interface AssetReader {
  getLocalCopy(id: string): LocalCopy
  getTrackingItem(id: string): Promise<PublicationTrackingItem>
  /** Creates the tracking item again after `destroyTrackingItem`. */
  initBookAssets(id: string): Promise<PublicationTrackingItem>
  destroyTrackingItem(id: string): void
  destroyAllTrackingItem(): void
}

/** Returns false when the download has been cancelled. */
type IsStillWanted = () => boolean

const { FS } = AssetSources
/** Text, cover and images. They are downloaded before all other files, also before those of other publications. */
const priorityTypes = getAssetNameContentList(false)
const allTypes = getAssetNameList(true)

const logger = getLogger('PublicationDownloads')

const alwaysWanted: IsStillWanted = () => true

/**
 * Downloads, updates and deletes the files of publications on this device. Each file belongs to an asset type, such as
 * `AUDIO`. It has a logical name, such as "index.json", and is stored under its hash. `QueuedDownloads` lists all
 * classes that take part in a download.
 */
export class PublicationDownloads {
  readonly listeners = new ChangeListeners()
  /** Transfers the files of all publications. */
  private readonly pool = new PoolService()
  private readonly sharedDownloads = new SharedDownloads((id) => this.getItemForDownload(id))

  constructor(private readonly reader: AssetReader) {}

  async downloadAsset(id: string, assetType: AssetType, isStillWanted = alwaysWanted): Promise<void> {
    // A cancelled download must not start: others would join it, and `removeAll` would keep its files.
    if (!isStillWanted()) return
    await this.sharedDownloads.run(id, async (download) => {
      const { item } = download
      const logicalNames = item.getAssetsByName(assetType)
      const isComplete = await this.downloadFiles(download, assetType, logicalNames, isStillWanted)
      if (!isComplete) return
      await this.saveLocalCopy(item)
      this.notify(item, AssetChangeEvents.ASSET_DOWNLOADED, { assetName: assetType })
    })
  }

  async downloadPublication(id: string, isStillWanted = alwaysWanted): Promise<void> {
    const { isAudioPublication } = await this.reader.getTrackingItem(id)
    const types = getAssetNameList(isAudioPublication)
    await Promise.all(types.map((type) => this.downloadAsset(id, type, isStillWanted)))
  }

  /**
   * Downloads the newest version. The old one stays readable until all files of the new one are on the device. With
   * `withAudio`, audio files that have changed are updated, too.
   */
  async updatePublication(
    id: string,
    { withAudio }: { withAudio: boolean },
  ): Promise<PublicationTrackingItem> {
    const oldItem = await this.reader.getTrackingItem(id)
    const newItem = oldItem.createNewestItem()
    await runWithDownloadLock(id, async () => {
      await this.reader.getLocalCopy(id).reload()
      const isComplete = await this.downloadNewVersion(oldItem, newItem, withAudio)
      if (!isComplete || !(await this.saveLocalCopy(newItem)))
        throw createCancelReason(`The update of ${id} was not completed`)
    })
    this.notify(newItem, AssetChangeEvents.UPDATED)
    this.reader.destroyTrackingItem(id)
    return this.reader.initBookAssets(id)
  }

  cancelUpdate(id: string): void {
    this.pool.cancelFolder(id)
  }

  async cancelDownload(id: string): Promise<void> {
    this.notify((await this.findTrackingItem(id)) ?? { id }, AssetChangeEvents.CANCEL)
    await this.removePublication(id)
  }

  async cancelDownloadAsset(id: string, assetType: AssetType): Promise<void> {
    const item = await this.reader.getTrackingItem(id)
    this.notify(item, AssetChangeEvents.ASSET_CANCELED)
    await this.removeFilesOfTypes(item, [assetType])
  }

  async removeAssets(id: string, assetTypes: readonly AssetType[]): Promise<void> {
    const item = await this.reader.getTrackingItem(id)
    await this.removeFilesOfTypes(item, assetTypes)
    this.notify(item, AssetChangeEvents.ASSETS_REMOVED)
  }

  async removePublication(id: string): Promise<void> {
    // The tracking item is loaded before the file map is deleted, because offline it could not be loaded afterwards.
    const item = await this.findTrackingItem(id)
    this.pool.cancelFolder(id)
    await this.reader.getLocalCopy(id).removeAll()
    this.notify(item ?? { id }, AssetChangeEvents.REMOVE)
  }

  /**
   * Deletes all files except those of `keptIds` and of publications whose download starts in the meantime. Returns the
   * ids of the latter.
   */
  async removeAll(source: AssetSource, keptIds: readonly string[]): Promise<string[]> {
    this.pool.clear(keptIds)
    // The other downloads are cancelled, but may not have ended yet. New downloads must not join them.
    this.sharedDownloads.detachAll({ keptIds })
    const { directories } = await FilesHandling.getInternalMemory(source, [...keptIds])
    // Publications are deleted one by one. If the application is closed in the meantime, the others stay readable.
    for (const id of Object.keys(directories)) {
      if (this.sharedDownloads.hasStartedSinceDetaching(id)) continue
      // This can fail for entries that are not publications. They are deleted below.
      await this.reader
        .getLocalCopy(id)
        .removeAll()
        .catch(() => undefined)
    }
    await FilesHandling.removeAll(source, [...keptIds, ...this.sharedDownloads.listStartedSinceDetaching()])
    this.reader.destroyAllTrackingItem()
    return this.sharedDownloads.listStartedSinceDetaching()
  }

  /** Deletes files that belong neither to the version on the device nor to the newest one. */
  removeObsoleteFiles(item: PublicationTrackingItem): void {
    if (this.sharedDownloads.has(item.id)) return
    const copy = this.reader.getLocalCopy(item.id)
    const files = copy.table.getFiles()
    if (!files.length) return
    const usedHashes = new Set(
      [item, item.createNewestItem()].flatMap((version) =>
        version.getAllFiles().map((name) => version.getFileRealFileName(name)),
      ),
    )
    const obsoleteHashes = files.filter((hash) => !usedHashes.has(hash))
    if (!obsoleteHashes.length) return
    copy
      .removeFiles(obsoleteHashes)
      .catch((error) => logger.warn(`Obsolete files of ${item.id} were not deleted: ${error}`))
  }

  private findTrackingItem(id: string): Promise<PublicationTrackingItem | undefined> {
    return this.reader.getTrackingItem(id).catch(() => undefined)
  }

  private async removeFilesOfTypes(
    item: PublicationTrackingItem,
    assetTypes: readonly AssetType[],
  ): Promise<void> {
    const listHashes = (types: readonly AssetType[]): string[] =>
      types.flatMap((type) => item.getAssetsByName(type).map((name) => item.getFileRealFileName(name)))
    // A file can belong to several types. It is deleted only if no other type needs it.
    const hashesOfOtherTypes = new Set(
      listHashes(Object.values(AssetTypes).filter((type) => !assetTypes.includes(type))),
    )
    const hashes = listHashes(assetTypes).filter((hash) => hash && !hashesOfOtherTypes.has(hash))
    this.pool.clearByIds(hashes.map((hash) => item.createFilePath(hash)))
    const removesText = assetTypes.some((type) => type !== AssetTypes.AUDIO)
    await this.reader.getLocalCopy(item.id).removeFiles(hashes, { removesText })
  }

  private async getItemForDownload(id: string): Promise<PublicationTrackingItem> {
    const copy = this.reader.getLocalCopy(id)
    const item = await this.reader.getTrackingItem(id)
    await copy.reload()
    if (copy.isReadable || item.getFileMapSource() !== FS) return item
    // The publication was deleted after its tracking item had been loaded, so the item may belong to an old version.
    this.reader.destroyTrackingItem(id)
    return this.reader.getTrackingItem(id)
  }

  /**
   * Downloads the files that are needed to replace a version on the device. Returns false if some of them are still
   * missing, because the download was cancelled.
   */
  private async downloadNewVersion(
    oldItem: PublicationTrackingItem,
    newItem: PublicationTrackingItem,
    withAudio: boolean,
  ): Promise<boolean> {
    // Leaves out files that are on the device already, under another logical name.
    oldItem.updateInfo.optimize()
    const changedAudioNames = oldItem.updateInfo.download
      .filter(({ assetName }) => assetName === AssetTypes.AUDIO)
      .map(({ logicalName }) => logicalName)
    /** All text files are needed to read the new version. Audio files that were never downloaded are not. */
    const listNeededNames = (type: AssetType): string[] => {
      if (type !== AssetTypes.AUDIO) return newItem.getAssetsByName(type)
      return withAudio ? changedAudioNames : []
    }
    const download: Download = { item: newItem, transfers: new Set() }
    const downloads = allTypes.map((type) =>
      this.downloadFiles(download, type, listNeededNames(type), alwaysWanted),
    )
    // If one type fails, the error is thrown only when the others have ended, too.
    await Promise.allSettled(downloads)
    return (await Promise.all(downloads)).every(Boolean)
  }

  /** Downloads the files that are missing on the device. Returns false if this was cancelled. */
  private async downloadFiles(
    download: Download,
    assetType: AssetType,
    logicalNames: readonly string[],
    isStillWanted: IsStillWanted,
  ): Promise<boolean> {
    const { item } = download
    const { table } = this.reader.getLocalCopy(item.id)
    const isMissing = (name: string): boolean => !table.hasFile(item.getFileRealFileName(name))
    const unknownName = logicalNames.find((name) => !item.hasVersionFile(name))
    if (unknownName) {
      const message = `Did not find version file logicalName:${unknownName} for publicationId:${item.id}`
      throw Object.assign(new Error(message), { type: ErrorTypes.INVALID_ASSET_VERSION_FILE })
    }
    const transfers = logicalNames.filter(isMissing).map((name) => {
      const path = item.createFilePath(item.getFileRealFileName(name))
      const token = this.pool.createCancelToken('Canceled queue')
      const transfer = () => this.downloadFile(download, name, () => isStillWanted() && !token.isCanceled)
      return priorityTypes.includes(assetType)
        ? this.pool.unshift(transfer, path, token)
        : this.pool.push(transfer, path, token)
    })
    transfers.forEach((transfer) => download.transfers.add(transfer))
    this.pool.flush()
    await Promise.allSettled(transfers)
    if (!download.failure) return !logicalNames.some(isMissing)
    // All types that share the download fail with the same error, which is reported once.
    download.failureReport ??= this.reportFailure(download)
    await download.failureReport
    throw download.failure
  }

  private async downloadFile(
    download: Download,
    logicalName: string,
    isStillWanted: IsStillWanted,
  ): Promise<void> {
    const { item } = download
    const throwIfCanceled = (): void => {
      if (!isStillWanted()) throw createCancelReason('Canceled queue')
    }
    throwIfCanceled()
    if (download.failure) throw createCancelReason('The download of another file has failed')
    const hash = item.getFileRealFileName(logicalName)
    const copy = this.reader.getLocalCopy(item.id)
    try {
      const data = await readForDownload(item.locateFile(logicalName))
      throwIfCanceled()
      await FilesHandling.writeFile({ path: item.createFilePath(hash), source: FS }, data)
      // If the download was cancelled in the meantime, the code that cancelled it deletes the file.
      throwIfCanceled()
      copy.addFile(hash, data.size)
      // Files are only counted for listeners, because this takes time in a long book.
      if (!this.listeners.hasListeners(item.id)) return
      const { progress } = item
      // The event for the last file is sent by `saveLocalCopy`, after the table and the file map have been written.
      if (progress >= item.mapper.getAssetInfo().totalFiles) return
      this.notify(item, AssetChangeEvents.DOWNLOAD, { size: data.size, progress })
    } catch (error) {
      if (Object(error).type !== ErrorTypes.CLEAR_QUEUE) download.failure ??= error as Error
      throw error
    }
  }

  /** Saves the table and the file map. Returns whether the publication can now be read from the device. */
  private async saveLocalCopy(item: PublicationTrackingItem): Promise<boolean> {
    // Waits until the application itself is on the device. Without it, the publication could not be opened offline.
    await serviceWorker.whenInstalled()
    const isReadable = await this.reader.getLocalCopy(item.id).saveTableAndFileMap(item)
    const { progress } = item
    if (isReadable && progress >= item.mapper.getAssetInfo().totalFiles) {
      this.notify(item, AssetChangeEvents.DOWNLOAD, { progress })
    }
    return isReadable
  }

  /** Sends one event for all files that have failed, when all transfers have ended. */
  private async reportFailure({ item, transfers, failure }: Download): Promise<void> {
    await Promise.allSettled(transfers)
    await this.reader
      .getLocalCopy(item.id)
      .saveTable()
      .catch((error) => logger.warn(`The contents table of ${item.id} was not saved: ${error}`))
    logger.warn(`Error while downloading: ${failure}`)
    const { type, code, message } = failure ?? {}
    this.notify(item, AssetChangeEvents.ERROR, { type, code, message })
  }

  /** Informs the listeners of a publication. If its tracking item could not be loaded, its id is enough. */
  private notify(
    item: PublicationTrackingItem | { id: string; mapper?: undefined },
    event: AssetChangeEvent,
    change: AssetChange = {},
  ): void {
    this.listeners.notify(item.id, event, change, item.mapper?.getAssetInfo())
  }
}
