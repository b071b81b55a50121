import { sumBy } from 'es-toolkit'
import { getLogger } from '@/core/logging/Logger'
import type { ReadStore } from '@/core/store'
import type { LibraryProgressDocument } from '@/data/documents/UserDocuments'
import { RestClient } from '@/data/RestClient'

const logger = getLogger('ProgressStore')

/** Sends a guest's totals to the server, which does not store the documents of guests. */
export async function saveGuestReading(
  store: ReadStore,
  summary: LibraryProgressDocument['progressSummary'],
): Promise<void> {
  const entries = Object.values(summary)
  try {
    await RestClient.restRequest('post', 'GuestReading', 'saveGuestReadingData', {
      userId: store.getters['UserStore/getUserId'],
      booksCompleted: entries.filter(({ completed }) => completed).length,
      readWords: sumBy(entries, ({ readWords }) => readWords || 0),
    })
  } catch (error) {
    logger.warn(`Get error on save guest reading data error: ${error}`)
  }
}
