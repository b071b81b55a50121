import { difference } from 'es-toolkit'
import type { Services } from '../Services'
import { listAuthorIds, withdrawSharedCopies } from './sharedCopies'

/**
 * Finds accounts that were deleted by an older version, which neither recorded their ids nor withdrew their shared copies.
 * Does both now. Only the shared copies still contain these ids.
 */
export async function recordDeletedAuthors({ state, documents, saveState }: Services): Promise<void> {
  const recordedIds = [...state.accounts.map(({ id }) => id), ...state.removedIds]
  const deletedIds = difference(await listAuthorIds(documents), recordedIds)
  state.removedIds.push(...deletedIds)
  saveState()
  for (const id of deletedIds) await withdrawSharedCopies(documents, id)
}
