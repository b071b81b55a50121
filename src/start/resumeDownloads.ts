import type { AppStore } from '@/core/store'

/** Continues unfinished downloads. Does nothing if its code cannot be loaded, because then the books can't either. */
export async function resumeDownloads(store: AppStore): Promise<void> {
  const downloadModule = await import('@/assets/BookDownload').catch(() => undefined)
  await downloadModule?.BookDownload.resumeDownloads(store)
}
