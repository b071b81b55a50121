import type { AssetType } from '@/core/constants/files/AssetTypes'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'

/** A requested download. */
export interface QueueItem {
  publicationId: string
  /** The asset type. Undefined if the whole publication is downloaded. */
  assetName?: AssetType
}

const SETTINGS_GROUP = 'downloadInfo'
const SETTINGS_KEY = 'queue'

const isQueueItem = (entry: unknown): entry is QueueItem =>
  typeof (entry as Partial<QueueItem> | null)?.publicationId === 'string'

function getQueue(): QueueItem[] {
  const group = UnifiedSettingService.getGroup(SETTINGS_GROUP)
  // Another tab may have changed the stored queue.
  group.load()
  const queue = group.get(SETTINGS_KEY)
  return Array.isArray(queue) ? queue.filter(isQueueItem) : []
}

/** Stores the queue on this device only. If this fails, the downloads continue, but not after a restart. */
function saveQueue(queue: QueueItem[]): void {
  const skipSync = true
  UnifiedSettingService.setSetting(SETTINGS_GROUP, SETTINGS_KEY, queue, skipSync).catch(() => undefined)
}

/** Without an asset type, only the item for the whole publication matches. */
const matches = (item: QueueItem, publicationId: string, assetName?: AssetType): boolean =>
  item.publicationId === publicationId && item.assetName === assetName

/** Requested downloads that are not complete yet. Stored in the settings, so that they continue after a restart. */
export const DownloadQueue = {
  getQueue,
  // In the next two names, "file" means a requested download.
  putFileInQueue(publicationId: string, assetName?: AssetType): void {
    const queue = getQueue()
    if (queue.some((item) => matches(item, publicationId, assetName))) return
    saveQueue([...queue, { publicationId, ...(assetName && { assetName }) }])
  },
  deleteFileFromQueue(publicationId: string, assetName?: AssetType): void {
    saveQueue(getQueue().filter((item) => !matches(item, publicationId, assetName)))
  },
  keepOnly(isKept: (item: QueueItem) => boolean): void {
    saveQueue(getQueue().filter(isKept))
  },
  isPublicationInQueue: (publicationId: string): boolean =>
    getQueue().some((item) => item.publicationId === publicationId),
  getAssetNames: (publicationId: string): AssetType[] =>
    getQueue().flatMap((item) =>
      item.publicationId === publicationId && item.assetName ? [item.assetName] : [],
    ),
}
