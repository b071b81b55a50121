import type { AppStore } from '@/core/store'

export async function refreshAssessmentHistory(store: AppStore): Promise<void> {
  if (!store.getters['ContextStore/isOnline'] || !store.getters['UserStore/isLoggedIn']) return
  await store.dispatch('AssessmentStore/startActualizeAssessmentHistory')
}
