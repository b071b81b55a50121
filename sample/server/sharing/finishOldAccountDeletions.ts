import { difference } from 'es-toolkit'
import type { Services } from '../Services'
import { listAuthorIds, withdrawSharedCopies } from './sharedCopies'

/**
 * Completes the deletion of accounts that an older version of the server has deleted: records their ids, and withdraws
 * the compilations that they have shared. The ids can be found only in these shared copies.
 */
export async function finishOldAccountDeletions({ state, documents, saveState }: Services): Promise<void> {
  const recordedIds = [...state.accounts.map(({ id }) => id), ...state.removedIds]
  const deletedIds = difference(await listAuthorIds(documents), recordedIds)
  state.removedIds.push(...deletedIds)
  saveState()
  for (const id of deletedIds) await withdrawSharedCopies(documents, id)
}
