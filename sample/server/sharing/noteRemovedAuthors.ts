import { difference } from 'es-toolkit'
import type { Services } from '../Services'
import { listAuthors, withdrawShared } from './sharedCompilations'

/** For accounts that were deleted before their ids were kept: only what they had shared still names them. */
export async function noteRemovedAuthors({ state, documents, keep }: Services): Promise<void> {
  const known = [...state.accounts.map(({ id }) => id), ...state.removedIds]
  const removed = difference(await listAuthors(documents), known)
  state.removedIds.push(...removed)
  keep()
  for (const id of removed) await withdrawShared(documents, id)
}
