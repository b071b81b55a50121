import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/store'

const logger = getLogger('AppService')

/** Never fails. */
export async function resumeDownloads(store: AppStore): Promise<void> {
  try {
    const { BookDownload } = await import('@/assets/BookDownload')
    await BookDownload.resumeDownloads(store)
  } catch (error) {
    logger.warn(`The catalogue does not know what has come: ${error}`)
  }
}
