import type { PublicationStatus } from '@/core/constants/publications/PublicationStatuses'
import type { PublicationType } from '@/core/constants/publications/PublicationTypes'
import { requestOrThrow } from '@/data/requestOrThrow'
import { RestClient } from '@/data/RestClient'
import { markAsRemote } from '@/library/loading/markAsRemote'
import type { PublicationAccessStatusItem } from '@/library/records/PublicationAccessStatusItem'
import type { RawPublication } from '@/library/records/PublicationFields'

/** Longer than for other requests, because the server reads the whole library to create a report. */
const REPORT_TIMEOUT_MS = 30_000

async function requestData<Data>(...request: Parameters<typeof requestOrThrow>): Promise<Data> {
  return (await requestOrThrow<Data>(...request)).data
}

async function requestRecord(...request: Parameters<typeof requestOrThrow>): Promise<RawPublication> {
  const record = await requestData<RawPublication>(...request)
  markAsRemote([record])
  return record
}

/** Requests that only editors send. Unless noted otherwise, they throw if the server refuses them. */
export const editorRequests = {
  createReport: ({ filter }: { filter: object }): Promise<string> =>
    requestData('post', 'Publications', 'createReport', { filter }, { timeout: REPORT_TIMEOUT_MS }),

  createStudyGuide(bookId: string): Promise<RawPublication> {
    // An update without materials creates a study guide.
    const request = { editor: true, bookId, isDownloaded: true, studyGuide: false, materials: null }
    return requestRecord('post', 'Materials', 'update', request)
  },
  getRemoteStudyGuideInfo: (id: string): Promise<unknown> =>
    requestData('get', 'ContentProvider', 'getPublicationDetails', { id }),
  createStudyGuideCopy: (studyGuideId: string): Promise<RawPublication> =>
    requestRecord('post', 'StudyGuide', 'createCopy', { studyGuideId }),
  pushChangesToOriginalStudyGuide: (
    originalStudyGuideId: string,
    copyStudyGuideId: string,
  ): Promise<RawPublication> =>
    requestRecord('post', 'StudyGuide', 'pushChanges', { originalStudyGuideId, copyStudyGuideId }),
  persistDefaultStudyGuide: (bookId: string, defaultStudyGuideId: string): Promise<unknown> =>
    requestData('post', 'Publications', 'persistDefaultStudyGuide', { bookId, defaultStudyGuideId }),

  createLibrarySet: (): Promise<RawPublication> => requestRecord('post', 'LibrarySet', 'librarySet', {}),
  createCopyLibrarySet: (originalId: string): Promise<RawPublication> =>
    requestRecord('post', 'LibrarySet', 'copyLibrarySet', { originalId }),
  persistLibrarySet: (query: object): Promise<{ id: string }> =>
    requestData('put', 'LibrarySet', 'librarySet', { query }),
  pushChangesToOriginalLibrarySet: (originalId: string, copyId: string): Promise<RawPublication> =>
    requestRecord('put', 'LibrarySet', 'copyLibrarySet', { originalId, copyId }),

  /** Does not throw for a refusal. The response then contains a `message`, which the caller handles. */
  async persistPublicationAccessStatus(
    items: readonly PublicationAccessStatusItem[],
  ): Promise<{ message?: string } | null> {
    const request = ['post', 'Publications', 'persistAccessStatus', items] as const
    return (await RestClient.restRequest<{ message?: string } | null>(...request)).data
  },
  persistMaterialStatus: (id: string, status: PublicationStatus, type: PublicationType): Promise<unknown> =>
    requestData('post', 'Publications', 'persistStatus', { id, status, type }),
  erasePublication: (publicationId: string, type: PublicationType): Promise<unknown> =>
    requestData('delete', 'Publications', 'erasePublication', { publicationId, type }),
}
