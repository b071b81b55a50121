import { useAppStore } from '@/core/store'
import type { RecordStoreKeys, RecordStoreParts } from '@/editor/records/createRecordStore'
import type { BookSeo } from '@/editor/records/ManageBooksStore'
import type { AuthorProfile } from '@/library/profiles/AuthorsService'

/** A record of any type. Fields that its type does not have are undefined. */
export type AnyRecord = { _id: string; name: string } & Partial<AuthorProfile & BookSeo>

export type AnyRow = AnyRecord & { bookSeo?: AnyRecord }

type Parts = RecordStoreParts<AnyRecord, AnyRow>
/** The payload of a mutation or action, as a list with one item or none. */
type Payload<F> = F extends (context: never, ...payload: infer P) => unknown ? P : never

export interface RecordStore {
  get<Part extends keyof Parts['getters']>(part: Part): ReturnType<Parts['getters'][Part]>
  commit<Part extends keyof Parts['mutations']>(
    part: Part,
    ...payload: Payload<Parts['mutations'][Part]>
  ): void
  dispatch<Part extends keyof Parts['actions']>(
    part: Part,
    ...payload: Payload<Parts['actions'][Part]>
  ): ReturnType<Parts['actions'][Part]>
}

/**
 * Gives access to the store module with these keys. Getters, mutations and actions have the names from
 * `createRecordStoreParts`, so that the pages of authors, genres and books can share their code.
 */
export function useRecordStore(keys: RecordStoreKeys): RecordStore {
  const store = useAppStore() as unknown as {
    getters: Record<string, never>
    commit: (key: string, payload?: unknown) => void
    dispatch: (key: string, payload?: unknown) => never
  }
  const getFullKey = (sectionKeys: object, part: string): string =>
    `${keys.module}/${(sectionKeys as Record<string, string>)[part]}`
  return {
    get: (part) => store.getters[getFullKey(keys.getters, part)] as never,
    commit: (part, ...payload) => store.commit(getFullKey(keys.mutations, part), payload[0]),
    dispatch: (part, ...payload) => store.dispatch(getFullKey(keys.actions, part), payload[0]),
  }
}
