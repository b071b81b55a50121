import { createRecordActions } from '@/editor/records/createRecordActions'
import { createRecordState } from '@/editor/records/createRecordState'
import type { RecordSource, StoredRecord } from '@/editor/records/RecordSource'

/**
 * Creates the state, getters, mutations and actions that the store modules of authors, genres and books share. Each
 * module has its own keys for them, for example "searchAuthors" for `searchRecords`. `getMutationKey` returns the full
 * key of a mutation.
 */
const createRecordStoreParts = <Stored extends StoredRecord, Row extends { _id: string }>(
  source: RecordSource<Stored, Row>,
  getMutationKey: (mutation: string) => string,
) => ({
  ...createRecordState(source),
  actions: createRecordActions(source, getMutationKey),
})

export type RecordStoreParts<
  Stored extends StoredRecord = StoredRecord,
  Row extends { _id: string } = StoredRecord,
> = ReturnType<typeof createRecordStoreParts<Stored, Row>>

type Section = 'getters' | 'mutations' | 'actions'

/**
 * The name of a store module, and the keys that it has for the getters, mutations and actions of
 * `createRecordStoreParts`. Those without a key are not in the module.
 */
export type RecordStoreKeys = { readonly module: string } & {
  readonly [S in Section]: { readonly [Part in keyof RecordStoreParts[S]]?: string }
}

/** The result of `renameParts`. */
type WithKeys<Parts, Keys> = {
  [Part in keyof Keys & keyof Parts as Keys[Part] & string]: Parts[Part]
}

/**
 * Replaces the names of the shared parts by the keys of a store module. For example, the action `searchRecords` becomes
 * `searchAuthors` with the keys `{ searchRecords: 'searchAuthors' }`.
 */
const renameParts = <Parts extends object, Keys extends object>(
  parts: Parts,
  keys: Keys,
): WithKeys<Parts, Keys> =>
  Object.fromEntries(
    Object.entries(keys).map(([part, key]) => [key, (parts as Record<string, unknown>)[part]]),
  ) as WithKeys<Parts, Keys>

/**
 * Creates the store module for the records of one type. The modules for authors, genres and books work in the same way,
 * but most of their keys contain the type, such as "searchAuthors" and "searchBooks".
 */
export function createRecordStore<
  Stored extends StoredRecord,
  Row extends { _id: string },
  Keys extends RecordStoreKeys,
>(keys: Keys, source: RecordSource<Stored, Row>) {
  const parts = createRecordStoreParts(
    source,
    (mutation) => `${keys.module}/${(keys.mutations as Record<string, string>)[mutation]}`,
  )
  return {
    state: parts.state,
    getters: renameParts(parts.getters, keys.getters as Keys['getters']),
    mutations: renameParts(parts.mutations, keys.mutations as Keys['mutations']),
    actions: renameParts(parts.actions, keys.actions as Keys['actions']),
  }
}
