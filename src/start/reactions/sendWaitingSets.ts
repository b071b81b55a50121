import { listWaitingSetNames } from '@/data/waitingStates'

/**
 * The modules that save each kind of set, by the first part of its name. A module begins to save when it is imported,
 * so this imports only those that are needed.
 */
const savingModules: Record<string, () => Promise<unknown>> = {
  sharedCopies: () => import('@/compilations/requests/sharedCopies'),
  studyMaterials: () => import('@/materials/study/savedStudyMaterials'),
}

/** Sends changes, for example to study materials, that the server had not saved when the page was closed. */
export async function sendWaitingSets(owner: string): Promise<void> {
  const names = await listWaitingSetNames(owner)
  await Promise.all(names.map((name) => savingModules[name.split('/')[0] ?? '']?.()))
}
