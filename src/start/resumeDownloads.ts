import type { AppStore } from '@/core/store'

/** What is still wanted goes on; without a network there is nothing to fetch either. */
export async function resumeDownloads(store: AppStore): Promise<void> {
  const download = await import('@/assets/BookDownload').catch(() => undefined)
  await download?.BookDownload.resumeDownloads(store)
}
