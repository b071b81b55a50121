import { difference } from 'es-toolkit'
import type { Services } from '../Services'
import { listAuthorIds, withdrawSharedCompilations } from './sharedCompilations'

/** For accounts that were deleted before their ids were kept: only what they had shared still names them. */
export async function recordDeletedAuthors({ state, documents, saveState }: Services): Promise<void> {
  const known = [...state.accounts.map(({ id }) => id), ...state.removedIds]
  const removed = difference(await listAuthorIds(documents), known)
  state.removedIds.push(...removed)
  saveState()
  for (const id of removed) await withdrawSharedCompilations(documents, id)
}
