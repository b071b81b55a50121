import type { PublicationStatus } from '@/core/constants/publications/PublicationStatuses'
import type { PublicationType } from '@/core/constants/publications/PublicationTypes'
import type { HttpResponse } from '@/data/fetchResponse'
import { RestClient } from '@/data/RestClient'
import type { PublicationAccessStatusItem } from '@/library/records/PublicationAccessStatusItem'
import type { RawPublication } from '@/library/records/PublicationFields'

type Response<T = unknown> = Promise<HttpResponse<T>>

/** In ms; a report goes through the whole library. */
const REPORT_TIMEOUT = 30_000

const { restRequest } = RestClient

/** What only editors ask of the server. Failures reach the caller. */
export const editorRequests = {
  createReport: async ({ filter }: { filter: object }): Promise<unknown> =>
    (await restRequest('post', 'Publications', 'createReport', { filter }, { timeout: REPORT_TIMEOUT })).data,

  async createStudyGuide(bookId: string): Promise<RawPublication> {
    const request = { editor: true, bookId, isDownloaded: true, studyGuide: false, materials: null }
    return (await restRequest<RawPublication>('post', 'Materials', 'update', request)).data
  },

  getRemoteStudyGuideInfo: async (id: string): Promise<unknown> =>
    (await restRequest('get', 'ContentProvider', 'getPublicationDetails', { id })).data,

  persistDefaultStudyGuide: (bookId: string, defaultStudyGuideId: string): Response =>
    restRequest('post', 'Publications', 'persistDefaultStudyGuide', { bookId, defaultStudyGuideId }),

  /** A `message` in the answer is a refusal. */
  persistPublicationAccessStatus: (
    items: PublicationAccessStatusItem[],
  ): Response<{ message?: string } | null> =>
    restRequest('post', 'Publications', 'persistAccessStatus', items),

  erasePublication: (publicationId: string, type: PublicationType): Response =>
    restRequest('delete', 'Publications', 'erasePublication', { publicationId, type }),

  persistMaterialStatus: (id: string, status: PublicationStatus, type: PublicationType): Response =>
    restRequest('post', 'Publications', 'persistStatus', { id, status, type }),

  createStudyGuideCopy: (studyGuideId: string): Response<RawPublication> =>
    restRequest('post', 'StudyGuide', 'createCopy', { studyGuideId }),

  createLibrarySet: (): Response<RawPublication> => restRequest('post', 'LibrarySet', 'librarySet', {}),

  createCopyLibrarySet: (originalId: string): Response<RawPublication> =>
    restRequest('post', 'LibrarySet', 'copyLibrarySet', { originalId }),

  persistLibrarySet: (query: object): Response => restRequest('put', 'LibrarySet', 'librarySet', { query }),

  pushChangesToOriginalLibrarySet: (originalId: string, copyId: string): Response =>
    restRequest('put', 'LibrarySet', 'copyLibrarySet', { originalId, copyId }),

  pushChangesToOriginalStudyGuide: (originalStudyGuideId: string, copyStudyGuideId: string): Response =>
    restRequest('post', 'StudyGuide', 'pushChanges', { originalStudyGuideId, copyStudyGuideId }),
}
