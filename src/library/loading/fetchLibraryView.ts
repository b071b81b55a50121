import { isNetworkError } from '@/core/isNetworkError'
import { getLogger } from '@/core/logging/Logger'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { RestClient } from '@/data/RestClient'
import { retryDelayMs } from '@/library/loading/retryDelayMs'
import { createPublicationRecord } from '@/library/records/createPublicationRecord'
import type { PublicationsData } from '@/library/records/PublicationFields'
import type { RelatedStudyGuidesMap } from '@/library/records/RelatedStudyGuides'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

export interface LibraryView {
  libraryView: PublicationsData
  studyGuidesView?: RelatedStudyGuidesMap
}

export const libraryQuery = { fileName: 'library.json', isEditor: false }

const logger = getLogger('BuildValidateService')

/** Returns whether the library has at least one valid record. If not, the server is not ready yet. */
export const checkLibraryView = (view?: Partial<LibraryView> | null): view is LibraryView =>
  Object.values(view?.libraryView ?? {}).some(
    (list) => Array.isArray(list) && list.some((entry) => createPublicationRecord(entry)),
  )

/**
 * Requests the library until it is valid. Returns undefined if it is still invalid after the last attempt. If the last
 * request fails, this function throws, and `PublicationsLoaderRemoteService` starts again from the beginning.
 */
export async function fetchLibraryView(retriesLeft = 5): Promise<LibraryView | undefined> {
  try {
    const { data } = await RestClient.restRequest<Partial<LibraryView> | null>(
      'get',
      'Publications',
      'studyGuidesView',
      libraryQuery,
    )
    if (checkLibraryView(data)) return data
    logger.warn(`call retry in case invalid library view retryNum: ${retriesLeft}`)
    if (!retriesLeft) return undefined
  } catch (error) {
    const isRepeatedLater = isNetworkError(error) || !OnlineStatusMonitor.checkIsOnline()
    if (!retriesLeft || isRepeatedLater) throw error
    logger.warn(`call retry in error case to load library view retryNum: ${retriesLeft} error: ${error}`)
  }
  await PromiseUtils.wait(retryDelayMs)
  return fetchLibraryView(retriesLeft - 1)
}
