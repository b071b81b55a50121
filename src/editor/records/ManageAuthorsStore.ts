import { createProfileSource } from '@/editor/records/createProfileSource'
import { createRecordStore } from '@/editor/records/createRecordStore'
import { authorKeys } from '@/editor/records/recordKeys'
import { authorRequests } from '@/library/profiles/AuthorsService'

/** The authors as editors list and change them. */
export const ManageAuthorsStore = createRecordStore(
  authorKeys,
  createProfileSource('author', authorRequests, { lifePeriod: '', shortDescription: '', BIO: '', FAQ: [] }),
)

declare module '@/core/store' {
  interface LateStoreModules {
    ManageAuthorsStore: typeof ManageAuthorsStore
  }
}
