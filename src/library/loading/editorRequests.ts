import type { PublicationStatus } from '@/core/constants/publications/PublicationStatuses'
import type { PublicationType } from '@/core/constants/publications/PublicationTypes'
import { requestOrThrow } from '@/data/requestOrThrow'
import { RestClient } from '@/data/RestClient'
import { markAsRemote } from '@/library/loading/markAsRemote'
import type { PublicationAccessStatusItem } from '@/library/records/PublicationAccessStatusItem'
import type { RawPublication } from '@/library/records/PublicationFields'

/** In ms; a report goes through the whole library. */
const REPORT_TIMEOUT = 30_000

async function ask<Data>(...request: Parameters<typeof requestOrThrow>): Promise<Data> {
  return (await requestOrThrow<Data>(...request)).data
}

async function askForRecord(...request: Parameters<typeof requestOrThrow>): Promise<RawPublication> {
  const record = await ask<RawPublication>(...request)
  markAsRemote([record])
  return record
}

/** What only editors ask of the server. Failures and refusals reach the caller. */
export const editorRequests = {
  createReport: ({ filter }: { filter: object }): Promise<string> =>
    ask('post', 'Publications', 'createReport', { filter }, { timeout: REPORT_TIMEOUT }),

  createStudyGuide(bookId: string): Promise<RawPublication> {
    const request = { editor: true, bookId, isDownloaded: true, studyGuide: false, materials: null }
    return askForRecord('post', 'Materials', 'update', request)
  },
  getRemoteStudyGuideInfo: (id: string): Promise<unknown> =>
    ask('get', 'ContentProvider', 'getPublicationDetails', { id }),
  createStudyGuideCopy: (studyGuideId: string): Promise<RawPublication> =>
    askForRecord('post', 'StudyGuide', 'createCopy', { studyGuideId }),
  pushChangesToOriginalStudyGuide: (
    originalStudyGuideId: string,
    copyStudyGuideId: string,
  ): Promise<RawPublication> =>
    askForRecord('post', 'StudyGuide', 'pushChanges', { originalStudyGuideId, copyStudyGuideId }),
  persistDefaultStudyGuide: (bookId: string, defaultStudyGuideId: string): Promise<unknown> =>
    ask('post', 'Publications', 'persistDefaultStudyGuide', { bookId, defaultStudyGuideId }),

  createLibrarySet: (): Promise<RawPublication> => askForRecord('post', 'LibrarySet', 'librarySet', {}),
  createCopyLibrarySet: (originalId: string): Promise<RawPublication> =>
    askForRecord('post', 'LibrarySet', 'copyLibrarySet', { originalId }),
  persistLibrarySet: (query: object): Promise<{ id: string }> =>
    ask('put', 'LibrarySet', 'librarySet', { query }),
  pushChangesToOriginalLibrarySet: (originalId: string, copyId: string): Promise<RawPublication> =>
    askForRecord('put', 'LibrarySet', 'copyLibrarySet', { originalId, copyId }),

  /** The caller reads a refusal himself: it comes as `message`. */
  async persistPublicationAccessStatus(
    items: readonly PublicationAccessStatusItem[],
  ): Promise<{ message?: string } | null> {
    const request = ['post', 'Publications', 'persistAccessStatus', items] as const
    return (await RestClient.restRequest<{ message?: string } | null>(...request)).data
  },
  persistMaterialStatus: (id: string, status: PublicationStatus, type: PublicationType): Promise<unknown> =>
    ask('post', 'Publications', 'persistStatus', { id, status, type }),
  erasePublication: (publicationId: string, type: PublicationType): Promise<unknown> =>
    ask('delete', 'Publications', 'erasePublication', { publicationId, type }),
}
