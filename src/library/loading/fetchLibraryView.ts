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

/** Returns false if the library has no usable record. The server is then not ready yet. */
export const checkLibraryView = (view?: Partial<LibraryView> | null): view is LibraryView =>
  Object.values(view?.libraryView ?? {}).some(
    (list) => Array.isArray(list) && list.some((entry) => createPublicationRecord(entry)),
  )

/** Returns undefined if the server still has no valid library after the last attempt. */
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
    if (!retriesLeft || !OnlineStatusMonitor.checkIsOnline()) throw error
    logger.warn(`call retry in error case to load library view retryNum: ${retriesLeft} error: ${error}`)
  }
  await PromiseUtils.wait(retryDelayMs)
  return fetchLibraryView(retriesLeft - 1)
}
