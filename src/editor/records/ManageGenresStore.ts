import { createProfileSource } from '@/editor/records/createProfileSource'
import { createRecordStore } from '@/editor/records/createRecordStore'
import { genreStoreKeys } from '@/editor/records/recordStoreKeys'
import { genreRequests } from '@/library/profiles/GenresService'

/** The texts about genres, for the pages on which administrators edit them. */
export const ManageGenresStore = createRecordStore(
  genreStoreKeys,
  createProfileSource('genre', genreRequests, { shortDescription: '', FAQ: [] }),
)

declare module '@/core/store' {
  interface LateStoreModules {
    ManageGenresStore: typeof ManageGenresStore
  }
}
