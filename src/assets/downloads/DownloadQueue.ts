import type { AssetType } from '@/core/constants/files/AssetTypes'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'

/** A wish that outlives the application; without an asset type it means the whole publication. */
export interface QueueItem {
  publicationId: string
  assetName?: AssetType
}

const GROUP = 'downloadInfo'
const KEY = 'queue'

const isItem = (entry: unknown): entry is QueueItem =>
  typeof (entry as Partial<QueueItem> | null)?.publicationId === 'string'

function getQueue(): QueueItem[] {
  const group = UnifiedSettingService.getGroup(GROUP)
  // Another tab may have changed it just now.
  group.read()
  const queue = group.get(KEY)
  return Array.isArray(queue) ? queue.filter(isItem) : []
}

const store = (queue: QueueItem[]): void =>
  void UnifiedSettingService.setSetting(GROUP, KEY, queue, true).catch(() => undefined)

const isSame = (item: QueueItem, publicationId: string, assetName?: AssetType): boolean =>
  item.publicationId === publicationId && item.assetName === assetName

/** What readers want on the device and what is not there yet. */
export const DownloadQueue = {
  getQueue,
  putFileInQueue(publicationId: string, assetName?: AssetType): void {
    const queue = getQueue()
    if (queue.some((item) => isSame(item, publicationId, assetName))) return
    store([...queue, { publicationId, ...(assetName && { assetName }) }])
  },
  deleteFileFromQueue(publicationId: string, assetName?: AssetType): void {
    store(getQueue().filter((item) => !isSame(item, publicationId, assetName)))
  },
  keep(isKept: (item: QueueItem) => boolean): void {
    store(getQueue().filter(isKept))
  },
  isPublicationInQueue: (publicationId: string): boolean =>
    getQueue().some((item) => item.publicationId === publicationId),
  getAssetNames: (publicationId: string): AssetType[] =>
    getQueue().flatMap((item) =>
      item.publicationId === publicationId && item.assetName ? [item.assetName] : [],
    ),
}
