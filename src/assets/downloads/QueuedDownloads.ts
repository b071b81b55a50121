import type { AssetChangeListener } from '@/assets/downloads/AssetChangeEvents'
import { DownloadQueue } from '@/assets/downloads/DownloadQueue'
import type { PublicationDownloads } from '@/assets/downloads/PublicationDownloads'
import { isDeviceFull } from '@/assets/files/isDeviceFull'
import type { PublicationTrackingItem } from '@/assets/publication/PublicationTrackingItem'
import { isCompilationId } from '@/assets/reading/isCompilationId'
import type { AssetSource } from '@/core/constants/files/AssetSources'
import { type AssetType, AssetTypes } from '@/core/constants/files/AssetTypes'
import { getLogger } from '@/core/logging/Logger'

const logger = getLogger('AssetsManager')

/** Downloads that go on after a failure, a restart, or in the next tab, until they are done or withdrawn. */
export class QueuedDownloads {
  constructor(private readonly downloads: PublicationDownloads) {}

  async addChangeListener(id: string, listener: AssetChangeListener, listenerId: string): Promise<void> {
    this.downloads.listeners.add(id, listener, listenerId)
  }

  removeDownloadListener(id: string, listenerId: string): void {
    this.downloads.listeners.remove(id, listenerId)
  }

  downloadAsset(id: string, assetType: AssetType): Promise<void> {
    return this.keepInQueue(id, assetType, (isWanted) =>
      this.downloads.downloadAsset(id, assetType, isWanted),
    )
  }

  downloadPublication(id: string): Promise<void> {
    return this.keepInQueue(id, undefined, (isWanted) => this.downloads.downloadPublication(id, isWanted))
  }

  async cancelDownload(id: string): Promise<void> {
    this.forget(id)
    await this.downloads.cancelDownload(id)
  }

  async cancelDownloadingAsset(id: string, assetType: AssetType): Promise<void> {
    DownloadQueue.deleteFileFromQueue(id, assetType)
    await this.downloads.cancelDownloadAsset(id, assetType)
  }

  cancelUpdate(id: string): void {
    this.downloads.cancelUpdate(id)
  }

  /** The text of a compilation is made on the device; a sound that cannot be had must not hold it up. */
  async updatePublication(id: string, excludedTypes: AssetType[] = []): Promise<PublicationTrackingItem> {
    if (!isCompilationId(id)) return this.downloads.updatePublication(id, excludedTypes)
    const item = await this.downloads.updatePublication(id, [...excludedTypes, AssetTypes.AUDIO])
    if (!excludedTypes.includes(AssetTypes.AUDIO) && item.isAudioPublication) {
      this.downloadAsset(id, AssetTypes.AUDIO).catch((error) =>
        logger.warn(`Sounds of ${id} come later: ${error}`),
      )
    }
    return item
  }

  async removePublication(id: string): Promise<void> {
    this.forget(id)
    await this.downloads.removePublication(id)
  }

  async removeAssets(id: string, assetTypes: AssetType[]): Promise<void> {
    assetTypes.forEach((type) => DownloadQueue.deleteFileFromQueue(id, type))
    await this.downloads.removeAssets(id, assetTypes)
  }

  async removeAll(source: AssetSource, keptIds: string[] = []): Promise<void> {
    DownloadQueue.keep((id) => keptIds.includes(id))
    await this.downloads.removeAll(source, keptIds)
  }

  removeUnnamed(item: PublicationTrackingItem): void {
    this.downloads.removeUnnamed(item)
  }

  /** What is still wanted goes on. A failure is told once, and leaves the wish for the next time. */
  async resume(): Promise<void> {
    const failures = new Set<unknown>()
    const resume = DownloadQueue.getQueue().map(async ({ publicationId, assetName }) => {
      try {
        if (assetName) await this.downloadAsset(publicationId, assetName)
        else await this.downloadPublication(publicationId)
      } catch (error) {
        // It makes room again, and does not come back with each start.
        if (isDeviceFull(error) && assetName) await this.cancelDownloadingAsset(publicationId, assetName)
        if (failures.has(error)) return
        failures.add(error)
        logger.error(
          `On resume download ${publicationId} and asset name ${assetName ?? 'all'} get error: ${error}`,
        )
      }
    })
    await Promise.all(resume)
  }

  private forget(publicationId: string): void {
    DownloadQueue.keep((id) => id !== publicationId)
  }

  private async keepInQueue(
    id: string,
    assetType: AssetType | undefined,
    download: (isWanted: () => boolean) => Promise<void>,
  ): Promise<void> {
    DownloadQueue.putFileInQueue(id, assetType)
    // Where nothing can be stored, nobody can withdraw it in another tab either.
    const isStored = DownloadQueue.isWanted(id, assetType)
    await download(() => !isStored || DownloadQueue.isWanted(id, assetType))
    DownloadQueue.deleteFileFromQueue(id, assetType)
  }
}
