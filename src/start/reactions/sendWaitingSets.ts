import { listWaitingSetNames } from '@/data/waitingStates'

/** Who sends what waits on the device; these load only when something does. */
const senders: Record<string, () => Promise<unknown>> = {
  sharedCopies: () => import('@/compilations/requests/sharedCopies'),
  studyMaterials: () => import('@/materials/study/savedStudyMaterials'),
}

/** What an earlier page could not send goes now, whatever is open. */
export async function sendWaitingSets(owner: string): Promise<void> {
  const names = await listWaitingSetNames(owner)
  await Promise.all(names.map((name) => senders[name.split('/')[0] ?? '']?.()))
}
