import { createProfileSource } from '@/editor/records/createProfileSource'
import { createRecordStore } from '@/editor/records/createRecordStore'
import { genreKeys } from '@/editor/records/recordKeys'
import { genreRequests } from '@/library/profiles/GenresService'

/** The genres as editors list and change them. */
export const ManageGenresStore = createRecordStore(
  genreKeys,
  createProfileSource('genre', genreRequests, { shortDescription: '', FAQ: [] }),
)

declare module '@/core/store' {
  interface LateStoreModules {
    ManageGenresStore: typeof ManageGenresStore
  }
}
