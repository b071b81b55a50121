import { createRecordActions } from '@/editor/records/createRecordActions'
import { createRecordState } from '@/editor/records/createRecordState'
import type { RecordSource, StoredRecord } from '@/editor/records/RecordSource'

/**
 * Creates the state, getters, mutations and actions that the store modules of authors, genres and books share. Each
 * module has its own keys for them, for example "searchAuthors" for `searchRecords`. `getMutationKey` returns the full
 * key of a mutation.
 */
export const createRecordStoreParts = <Stored extends StoredRecord, Row extends { _id: string }>(
  source: RecordSource<Stored, Row>,
  getMutationKey: (mutation: string) => string,
) => ({
  ...createRecordState(source),
  actions: createRecordActions(source, getMutationKey),
})
