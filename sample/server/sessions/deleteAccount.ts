import type { Services } from '../Services'
import { withdrawSharedCopies } from '../sharing/sharedCopies'
import type { Account } from '../state/SampleState'

/**
 * Deletes an account with its files, documents, shared compilations and study materials. Its id stays in `removedIds`,
 * in withdrawn copies and in library sets. A number can stay in `changedCredentials`, whose key is a hash of the id.
 */
export async function deleteAccount(
  account: Account,
  { state, documents, uploads }: Services,
): Promise<void> {
  const belongsToOther = ({ userId }: { userId: string }): boolean => userId !== account.id
  for (const { fileHash, userId } of state.uploads) {
    if (userId === account.id) await uploads.remove(fileHash)
  }
  state.accounts = state.accounts.filter(({ id }) => id !== account.id)
  state.removedIds.push(account.id)
  state.sessions = state.sessions.filter(belongsToOther)
  state.tasks = state.tasks.filter(belongsToOther)
  state.registrations = state.registrations.filter(belongsToOther)
  state.subscriptions = state.subscriptions.filter(belongsToOther)
  state.studyCourses = state.studyCourses.filter(belongsToOther)
  state.studyGuides = state.studyGuides.filter(({ userIds }) => !userIds.includes(account.id))
  state.studyMaterials = state.studyMaterials.filter(belongsToOther)
  state.uploads = state.uploads.filter(belongsToOther)
  state.typoReports = state.typoReports.filter(belongsToOther)
  state.guestReadings = state.guestReadings.filter(belongsToOther)
  await withdrawSharedCopies(documents, account.id)
  await documents.deleteDatabases(account.id)
}

/** Deletes accounts whose delay before the deletion has ended while the server was not running. */
export async function deleteExpiredAccounts(services: Services): Promise<void> {
  const expired = services.state.accounts.filter(
    ({ deleteAfter }) => deleteAfter > 0 && deleteAfter < Date.now(),
  )
  for (const account of expired) await deleteAccount(account, services)
}
