import { soakKinds, type EntryValues } from './soakKinds'
import { agentStorage } from '@/data/agent/agentStorage'

export interface Change {
  kind: string
  entry: string
  /** If undefined, the entry is removed. */
  value?: string
}

export interface Outcome {
  /** The value before the change. */
  previousValue?: string
  /** Whether the change has overwritten a list that arrived from another device at the same time. */
  isOverwritten: boolean
}

async function countRevisions(document: string): Promise<number> {
  const [stored] = await agentStorage.db.userRW().getAllByPrefix(document)
  // `_rev` starts with this number, for example "3-5f1c".
  return parseInt(stored?._rev ?? '0')
}

/** Makes a change in the same way as the application. Throws if the response doesn't confirm it. */
export async function makeChange({ kind, entry, value }: Change): Promise<Outcome> {
  const { read, write, remove, replacedDocument } = soakKinds[kind] ?? {}
  const revisionsBefore = replacedDocument ? await countRevisions(replacedDocument) : 0
  const previousValue = (await read?.())?.[entry]
  await (value === undefined ? remove?.(entry) : write?.(entry, value))
  const isOverwritten =
    replacedDocument !== undefined && (await countRevisions(replacedDocument)) > revisionsBefore + 1
  return { previousValue, isOverwritten }
}

/** Returns the stored values of all kinds that can be compared. */
export async function readEntries(): Promise<Record<string, EntryValues>> {
  const entriesByKind: Record<string, EntryValues> = {}
  for (const [kind, { read }] of Object.entries(soakKinds)) if (read) entriesByKind[kind] = await read()
  return entriesByKind
}
