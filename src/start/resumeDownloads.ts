import type { AppStore } from '@/core/store'

/** Continues unfinished downloads. If the code for this cannot be loaded, the books could not be loaded either. */
export async function resumeDownloads(store: AppStore): Promise<void> {
  const downloadModule = await import('@/assets/BookDownload').catch(() => undefined)
  await downloadModule?.BookDownload.resumeDownloads(store)
}
