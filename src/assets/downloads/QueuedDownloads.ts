import { groupBy } from 'es-toolkit'
import type { AssetChangeListener } from '@/assets/downloads/AssetChangeEvents'
import { DownloadQueue, type QueueItem } from '@/assets/downloads/DownloadQueue'
import type { PublicationDownloads } from '@/assets/downloads/PublicationDownloads'
import { isDeviceFull } from '@/assets/files/isDeviceFull'
import type { PublicationTrackingItem } from '@/assets/publication/PublicationTrackingItem'
import { isCompilationId } from '@/assets/reading/isCompilationId'
import type { AssetSource } from '@/core/constants/files/AssetSources'
import { type AssetType, AssetTypes } from '@/core/constants/files/AssetTypes'
import { getLogger } from '@/core/logging/Logger'

/** Selects the downloads to cancel: those of one publication, or all except those of `keptIds`. */
interface Cancellation {
  publicationId?: string
  /** Undefined if downloads of all asset types are cancelled. */
  assetNames?: AssetType[]
  keptIds?: string[]
}

const logger = getLogger('AssetsManager')

const isCanceledBy = (
  { publicationId: id, assetName }: QueueItem,
  { publicationId, assetNames, keptIds = [] }: Cancellation,
): boolean =>
  (publicationId ? id === publicationId : !keptIds.includes(id)) &&
  (!assetNames || (assetName !== undefined && assetNames.includes(assetName)))

/**
 * Keeps downloads in a queue until they are complete or cancelled. They continue after a failure or a restart.
 *
 * A download passes through these classes:
 *
 * 1. `QueuedDownloads` adds it to the stored `DownloadQueue`, and removes it when it is complete.
 * 2. `SharedDownloads` waits until no other tab downloads the publication.
 * 3. `PublicationDownloads` finds out which files are missing.
 * 4. `PoolService` transfers a limited number of files at the same time.
 * 5. `LocalCopy` adds the stored files to the contents table, and at the end saves the file map.
 */
export class QueuedDownloads {
  /**
   * Downloads that run in this tab. The stored queue cannot be used for this, because entries are lost when two tabs
   * write it at the same time.
   */
  private readonly running = new Set<QueueItem>()
  /** Informs other tabs about cancelled downloads. */
  private readonly otherTabs = new BroadcastChannel('withdrawn downloads')

  constructor(private readonly downloads: PublicationDownloads) {
    this.otherTabs.onmessage = ({ data }: MessageEvent<Cancellation>) => this.handleCancellation(data)
  }

  async addChangeListener(id: string, listener: AssetChangeListener, listenerId: string): Promise<void> {
    this.downloads.listeners.add(id, listener, listenerId)
  }

  removeDownloadListener(id: string, listenerId: string): void {
    this.downloads.listeners.remove(id, listenerId)
  }

  downloadAsset(id: string, assetType: AssetType): Promise<void> {
    return this.runQueued(id, assetType, (isStillWanted) =>
      this.downloads.downloadAsset(id, assetType, isStillWanted),
    )
  }

  downloadPublication(id: string): Promise<void> {
    return this.runQueued(id, undefined, (isStillWanted) =>
      this.downloads.downloadPublication(id, isStillWanted),
    )
  }

  async cancelDownload(id: string): Promise<void> {
    this.cancelInAllTabs({ publicationId: id })
    await this.downloads.cancelDownload(id)
  }

  async cancelDownloadingAsset(id: string, assetType: AssetType): Promise<void> {
    this.cancelInAllTabs({ publicationId: id, assetNames: [assetType] })
    await this.downloads.cancelDownloadAsset(id, assetType)
  }

  cancelUpdate(id: string): void {
    this.downloads.cancelUpdate(id)
  }

  /** Only audio can be excluded, because all other files are needed to read the new version. */
  async updatePublication(id: string, excludedTypes: AssetType[] = []): Promise<PublicationTrackingItem> {
    const withAudio = !excludedTypes.includes(AssetTypes.AUDIO)
    if (!isCompilationId(id)) return this.downloads.updatePublication(id, { withAudio })
    // Audio files of a compilation are downloaded separately. Its text is built on the device and must be updated even
    // if an audio file is not available.
    const item = await this.downloads.updatePublication(id, { withAudio: false })
    if (withAudio && item.isAudioPublication) {
      this.downloadAsset(id, AssetTypes.AUDIO).catch((error) =>
        logger.warn(`The audio of ${id} was not downloaded: ${error}`),
      )
    }
    return item
  }

  async removePublication(id: string): Promise<void> {
    this.cancelInAllTabs({ publicationId: id })
    await this.downloads.removePublication(id)
  }

  async removeAssets(id: string, assetTypes: AssetType[]): Promise<void> {
    this.cancelInAllTabs({ publicationId: id, assetNames: assetTypes })
    await this.downloads.removeAssets(id, assetTypes)
  }

  removeAll(source: AssetSource, keptIds: string[] = []): Promise<string[]> {
    this.cancelInAllTabs({ keptIds })
    return this.downloads.removeAll(source, keptIds)
  }

  removeObsoleteFiles(item: PublicationTrackingItem): void {
    this.downloads.removeObsoleteFiles(item)
  }

  /**
   * Continues the downloads in the queue. Calls `onPublicationSettled` for each publication when all its downloads have
   * succeeded or failed.
   */
  async resume(onPublicationSettled: (publicationId: string) => void): Promise<void> {
    const loggedErrors = new Set<unknown>()
    const resumeItem = async ({ publicationId, assetName }: QueueItem): Promise<void> => {
      try {
        if (assetName) await this.downloadAsset(publicationId, assetName)
        else await this.downloadPublication(publicationId)
      } catch (error) {
        // Also takes the download out of the queue. Otherwise, it would fail again at every start.
        if (isDeviceFull(error) && assetName) await this.cancelDownloadingAsset(publicationId, assetName)
        // Several asset types of a publication can fail with the same error, which is logged only once.
        if (loggedErrors.has(error)) return
        loggedErrors.add(error)
        logger.error(
          `On resume download ${publicationId} and asset name ${assetName ?? 'all'} get error: ${error}`,
        )
      }
    }
    const publications = Object.entries(groupBy(DownloadQueue.getQueue(), (item) => item.publicationId))
    await Promise.all(
      publications.map(async ([publicationId, items]) => {
        await Promise.all(items.map(resumeItem))
        onPublicationSettled(publicationId)
      }),
    )
  }

  private cancelInAllTabs(cancellation: Cancellation): void {
    DownloadQueue.keepOnly((item) => !isCanceledBy(item, cancellation))
    this.cancelInThisTab(cancellation)
    this.otherTabs.postMessage(cancellation)
  }

  /** Returns the ids of the publications whose downloads it has cancelled. */
  private cancelInThisTab(cancellation: Cancellation): Set<string> {
    const stopped = [...this.running].filter((item) => isCanceledBy(item, cancellation))
    stopped.forEach((item) => this.running.delete(item))
    return new Set(stopped.map(({ publicationId }) => publicationId))
  }

  /** Another tab has cancelled downloads and deleted their files. Deletes the files that were stored since then. */
  private handleCancellation(cancellation: Cancellation): void {
    for (const id of this.cancelInThisTab(cancellation)) {
      const removal = cancellation.assetNames
        ? this.downloads.removeAssets(id, cancellation.assetNames)
        : this.downloads.removePublication(id)
      removal.catch((error) =>
        logger.warn(`Files of the cancelled download of ${id} were not deleted: ${error}`),
      )
    }
  }

  /** Adds a download to the queue and runs it. It stays in the queue if it fails. */
  private async runQueued(
    publicationId: string,
    assetName: AssetType | undefined,
    download: (isStillWanted: () => boolean) => Promise<void>,
  ): Promise<void> {
    const item: QueueItem = { publicationId, ...(assetName && { assetName }) }
    this.running.add(item)
    DownloadQueue.putFileInQueue(publicationId, assetName)
    try {
      await download(() => this.running.has(item))
      DownloadQueue.deleteFileFromQueue(publicationId, assetName)
    } finally {
      this.running.delete(item)
    }
  }
}
