import { soakKinds, type Entries } from './soakKinds'
import { agentStorage } from '@/data/agent/agentStorage'

export interface Change {
  kind: string
  entry: string
  /** Nothing removes the entry. */
  value?: string
}

export interface Outcome {
  /** What stood there when it was changed. */
  seen?: string
  /** Another device's list arrived after this one was read, and was replaced unseen. */
  isOvertaken: boolean
}

async function countRevisions(document: string): Promise<number> {
  const [stored] = await agentStorage.db.userRW().getAllByPrefix(document)
  return parseInt(stored?._rev ?? '0')
}

/** Makes a change as the application would; fails unless the answer said that it is stored. */
export async function makeChange({ kind, entry, value }: Change): Promise<Outcome> {
  const { read, write, remove, replaced } = soakKinds[kind] ?? {}
  const before = replaced ? await countRevisions(replaced) : 0
  const seen = (await read?.())?.[entry]
  await (value === undefined ? remove?.(entry) : write?.(entry, value))
  const isOvertaken = replaced !== undefined && (await countRevisions(replaced)) > before + 1
  return { seen, isOvertaken }
}

export async function readEntries(): Promise<Record<string, Entries>> {
  const found: Record<string, Entries> = {}
  for (const [kind, { read }] of Object.entries(soakKinds)) if (read) found[kind] = await read()
  return found
}
