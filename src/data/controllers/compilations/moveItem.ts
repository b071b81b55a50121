/*
 * Changes the order of a compilation by swapping two neighbouring ids in its stored `items` list.
 */
import type { AgentDatabase, WriteResult } from '@/data/agent/AgentDatabase'
import { changeExistingDocument } from '@/data/documents/changeExistingDocument'
import { getTimeAfter } from '@/data/documents/getTimeAfter'
import { getStoredList } from '@/data/documents/getStoredList'
import type { CompilationDocument } from '@/data/documents/UserDocuments'

/** Swaps an item with the next (1) or previous (-1) one. Returns undefined if there is none. */
export async function moveItem(
  userRW: AgentDatabase,
  compilationId: string,
  itemId: string,
  step: 1 | -1,
): Promise<WriteResult | undefined> {
  let isMoved = false
  const result = await changeExistingDocument<CompilationDocument>(userRW, compilationId, (stored) => {
    const items = getStoredList(stored, stored.items)
    const from = items.indexOf(itemId)
    const neighbour = items[from + step]
    // Both checks are needed: for an unknown item `from` is -1, and a step of 1 would find the
    // first item as its neighbour.
    if (from < 0 || neighbour === undefined) return {}
    isMoved = true
    const modifiedAt = getTimeAfter(stored.modifiedAt)
    // `with` returns a copy, so the stored list stays intact. Moving b forward in a, b, c gives a,
    // c, c and then a, c, b.
    return { items: items.with(from, neighbour).with(from + step, itemId), modifiedAt, orderedAt: modifiedAt }
  })
  return isMoved ? result : undefined
}
