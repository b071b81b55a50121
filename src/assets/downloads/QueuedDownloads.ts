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

/** Which downloads nobody wants any more: those of one publication, or all but some. */
interface Withdrawal {
  publicationId?: string
  assetNames?: AssetType[]
  keptIds?: string[]
}

const logger = getLogger('AssetsManager')

const isMeant = (
  { publicationId, assetNames, keptIds = [] }: Withdrawal,
  { publicationId: id, assetName }: QueueItem,
): boolean =>
  (publicationId ? id === publicationId : !keptIds.includes(id)) &&
  (!assetNames || (assetName !== undefined && assetNames.includes(assetName)))

/** Downloads that go on after a failure, a restart, or in the next tab, until they are done or withdrawn. */
export class QueuedDownloads {
  /** What this tab fetches now. The queue can't tell: tabs that write it at the same time lose entries. */
  private readonly running = new Set<QueueItem>()
  private readonly tabs = new BroadcastChannel('withdrawn downloads')

  constructor(private readonly downloads: PublicationDownloads) {
    this.tabs.onmessage = ({ data }: MessageEvent<Withdrawal>) => this.clearAway(data)
  }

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
    this.withdraw({ publicationId: id })
    await this.downloads.cancelDownload(id)
  }

  async cancelDownloadingAsset(id: string, assetType: AssetType): Promise<void> {
    this.withdraw({ publicationId: id, assetNames: [assetType] })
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
    this.withdraw({ publicationId: id })
    await this.downloads.removePublication(id)
  }

  async removeAssets(id: string, assetTypes: AssetType[]): Promise<void> {
    this.withdraw({ publicationId: id, assetNames: assetTypes })
    await this.downloads.removeAssets(id, assetTypes)
  }

  removeAll(source: AssetSource, keptIds: string[] = []): Promise<string[]> {
    this.withdraw({ keptIds })
    return this.downloads.removeAll(source, keptIds)
  }

  removeUnnamed(item: PublicationTrackingItem): void {
    this.downloads.removeUnnamed(item)
  }

  /** What is still wanted goes on; tells of each publication when nothing more of it comes now. */
  async resume(tellEnd: (publicationId: string) => void): Promise<void> {
    const failures = new Set<unknown>()
    const resumeItem = async ({ publicationId, assetName }: QueueItem): Promise<void> => {
      try {
        if (assetName) await this.downloadAsset(publicationId, assetName)
        else await this.downloadPublication(publicationId)
      } catch (error) {
        // It makes room again, and does not come back with each start.
        if (isDeviceFull(error) && assetName) await this.cancelDownloadingAsset(publicationId, assetName)
        // Told once, it leaves the wish for the next time.
        if (failures.has(error)) return
        failures.add(error)
        logger.error(
          `On resume download ${publicationId} and asset name ${assetName ?? 'all'} get error: ${error}`,
        )
      }
    }
    const publications = Object.entries(groupBy(DownloadQueue.getQueue(), (item) => item.publicationId))
    await Promise.all(
      publications.map(async ([publicationId, items]) => {
        await Promise.all(items.map(resumeItem))
        tellEnd(publicationId)
      }),
    )
  }

  private withdraw(withdrawal: Withdrawal): void {
    DownloadQueue.keep((item) => !isMeant(withdrawal, item))
    this.stop(withdrawal)
    this.tabs.postMessage(withdrawal)
  }

  /** Gives the publications of which something was on its way. */
  private stop(withdrawal: Withdrawal): Set<string> {
    const stopped = [...this.running].filter((item) => isMeant(withdrawal, item))
    stopped.forEach((item) => this.running.delete(item))
    return new Set(stopped.map(({ publicationId }) => publicationId))
  }

  /** Another tab has removed the files, but not those that this one stored a moment later. */
  private clearAway(withdrawal: Withdrawal): void {
    for (const id of this.stop(withdrawal)) {
      const removal = withdrawal.assetNames
        ? this.downloads.removeAssets(id, withdrawal.assetNames)
        : this.downloads.removePublication(id)
      removal.catch((error) => logger.warn(`Files of ${id} stay: ${error}`))
    }
  }

  private async keepInQueue(
    publicationId: string,
    assetName: AssetType | undefined,
    download: (isWanted: () => boolean) => Promise<void>,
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
