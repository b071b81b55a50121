import type { AgentDatabase, WriteResult } from '@/data/agent/AgentDatabase'
import { changeExisting } from '@/data/documents/changeExisting'
import { laterThan } from '@/data/documents/laterThan'
import { storedList } from '@/data/documents/storedList'
import type { CompilationDocument } from '@/data/documents/UserDocuments'

/** Changes places with the neighbour on that side; without one there is nothing to write, and no answer. */
export async function moveItem(
  userRW: AgentDatabase,
  compilationId: string,
  itemId: string,
  step: 1 | -1,
): Promise<WriteResult | undefined> {
  let isMoved = false
  const result = await changeExisting<CompilationDocument>(userRW, compilationId, (stored) => {
    const items = storedList(stored, stored.items)
    const from = items.indexOf(itemId)
    const neighbour = items[from + step]
    if (from < 0 || neighbour === undefined) return {}
    isMoved = true
    const modifiedAt = laterThan(stored.modifiedAt)
    return { items: items.with(from, neighbour).with(from + step, itemId), modifiedAt, orderedAt: modifiedAt }
  })
  return isMoved ? result : undefined
}
