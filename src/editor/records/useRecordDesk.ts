/*
 * Gives typed access to one store module by part names instead of full key strings. Each read,
 * commit or dispatch looks up its part in the key table passed in, puts the module's name in front
 * and goes to the app store. The store is cast, so the compiler checks parts and payloads against
 * `RecordParts`, but not whether the module is registered.
 */
import { useAppStore } from '@/core/store'
import type { RecordKeys, RecordParts } from '@/editor/records/createRecordStore'
import type { BookSeo } from '@/editor/records/ManageBooksStore'
import type { AuthorProfile } from '@/library/profiles/AuthorsService'

/** A record of any kind: what the others have is missing. */
export type AnyRecord = { _id: string; name: string } & Partial<AuthorProfile & BookSeo>

export type AnyRow = AnyRecord & { bookSeo?: AnyRecord }

type Parts = RecordParts<AnyRecord, AnyRow>
/**
 * Drops the context: `(context, id: string) => void` gives `[id: string]`, and a function with
 * only a context gives `[]`, so callers then pass nothing.
 */
type Payload<F> = F extends (context: never, ...payload: infer P) => unknown ? P : never

export interface RecordDesk {
  read<Part extends keyof Parts['getters']>(part: Part): ReturnType<Parts['getters'][Part]>
  commit<Part extends keyof Parts['mutations']>(
    part: Part,
    ...payload: Payload<Parts['mutations'][Part]>
  ): void
  dispatch<Part extends keyof Parts['actions']>(
    part: Part,
    ...payload: Payload<Parts['actions'][Part]>
  ): ReturnType<Parts['actions'][Part]>
}

/** One store for the pages of all kinds, by the names that `createRecordParts` gives. */
export function useRecordDesk(keys: RecordKeys): RecordDesk {
  const store = useAppStore() as unknown as {
    getters: Record<string, never>
    commit: (key: string, payload?: unknown) => void
    dispatch: (key: string, payload?: unknown) => never
  }
  // With module `books` and names `{ list: 'getBooks' }`, the part `list` gives `books/getBooks`.
  const keyOf = (names: object, part: string): string =>
    `${keys.module}/${(names as Record<string, string>)[part]}`
  return {
    read: (part) => store.getters[keyOf(keys.getters, part)] as never,
    commit: (part, ...payload) => store.commit(keyOf(keys.mutations, part), payload[0]),
    dispatch: (part, ...payload) => store.dispatch(keyOf(keys.actions, part), payload[0]),
  }
}
