import { createRecordParts } from '@/editor/records/createRecordParts'
import type { KeptRecord, RecordSource } from '@/editor/records/RecordSource'

/** All that a record store can have; a kind without pictures has no keys for them. */
export type RecordParts<
  Kept extends KeptRecord = KeptRecord,
  Row extends { _id: string } = KeptRecord,
> = ReturnType<typeof createRecordParts<Kept, Row>>

type Section = 'getters' | 'mutations' | 'actions'

/** What a store module calls its parts. */
export type RecordKeys = { readonly module: string } & {
  readonly [S in Section]: { readonly [Part in keyof RecordParts[S]]?: string }
}

type Named<Parts, Keys> = {
  [Part in keyof Keys & keyof Parts as Keys[Part] & string]: Parts[Part]
}

const nameParts = <Parts extends object, Keys extends object>(parts: Parts, keys: Keys): Named<Parts, Keys> =>
  Object.fromEntries(
    Object.entries(keys).map(([part, key]) => [key, (parts as Record<string, unknown>)[part]]),
  ) as Named<Parts, Keys>

export function createRecordStore<
  Kept extends KeptRecord,
  Row extends { _id: string },
  Keys extends RecordKeys,
>(keys: Keys, source: RecordSource<Kept, Row>) {
  const parts = createRecordParts(
    source,
    (mutation) => `${keys.module}/${(keys.mutations as Record<string, string>)[mutation]}`,
  )
  return {
    state: parts.state,
    getters: nameParts(parts.getters, keys.getters as Keys['getters']),
    mutations: nameParts(parts.mutations, keys.mutations as Keys['mutations']),
    actions: nameParts(parts.actions, keys.actions as Keys['actions']),
  }
}
