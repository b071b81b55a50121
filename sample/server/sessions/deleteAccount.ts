import type { Services } from '../Services'
import { withdrawSharedCompilations } from '../sharing/sharedCompilations'
import type { Account } from '../state/SampleState'

/** Takes the account with all that belongs to it. */
export async function deleteAccount(
  account: Account,
  { state, documents, uploads }: Services,
): Promise<void> {
  const isOthers = ({ userId }: { userId: string }): boolean => userId !== account.id
  for (const { fileHash, userId } of state.uploads) {
    if (userId === account.id) await uploads.remove(fileHash)
  }
  state.accounts = state.accounts.filter(({ id }) => id !== account.id)
  state.removedIds.push(account.id)
  state.sessions = state.sessions.filter(isOthers)
  state.tasks = state.tasks.filter(isOthers)
  state.registrations = state.registrations.filter(isOthers)
  state.subscriptions = state.subscriptions.filter(isOthers)
  state.studyCourses = state.studyCourses.filter(isOthers)
  state.studyGuides = state.studyGuides.filter(({ userIds }) => !userIds.includes(account.id))
  state.studyMaterials = state.studyMaterials.filter(isOthers)
  state.uploads = state.uploads.filter(isOthers)
  await withdrawSharedCompilations(documents, account.id)
  await documents.deleteDatabases(account.id)
}
