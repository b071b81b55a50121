import { createProfileSource } from '@/editor/records/createProfileSource'
import { createRecordStore } from '@/editor/records/createRecordStore'
import { authorStoreKeys } from '@/editor/records/recordStoreKeys'
import { authorRequests } from '@/library/profiles/AuthorsService'

/** The texts about authors, for the pages on which administrators edit them. */
export const ManageAuthorsStore = createRecordStore(
  authorStoreKeys,
  createProfileSource('author', authorRequests, { lifePeriod: '', shortDescription: '', BIO: '', FAQ: [] }),
)

declare module '@/core/store' {
  interface LateStoreModules {
    ManageAuthorsStore: typeof ManageAuthorsStore
  }
}
