import type { AppStore } from '@/core/store'

/** Fetches books without being asked. */
export const BookDownload = {
  async downloadDefaultPublications(_store: AppStore): Promise<void> {},
}
