import type { PublicationTrackingItemView } from '@/assets/publication/PublicationTrackingItemView'

/** The events that `Downloader.vue` passes to its `onDownloaderEvent` prop. */
export const DownloaderEvents = {
  INIT: 'init',
  DOWNLOADED: 'downloaded',
  DELETED: 'deleted',
  UPDATED: 'updated',
  ERROR: 'error',
} as const

export type DownloaderEvent =
  | {
      type: 'init' | 'downloaded' | 'deleted'
      data: { trackingItemView: PublicationTrackingItemView }
    }
  | { type: 'updated'; data: { bookId: string } }
  | { type: 'error'; data: { error: unknown; bookId: string } }
