import { onScopeDispose, ref, type Ref } from 'vue'
import { useAppStore } from '@/core/store'
import { localize } from '@/i18n/LocalizationService'

/** Begins the test, or goes on with it: several presses are one start. Without a question all stays as it is. */
export function useAssessmentStart(onReady: () => void): {
  start: () => Promise<void>
  isStarting: Ref<boolean>
} {
  const { getters, dispatch } = useAppStore()
  const isStarting = ref(false)
  let isThere = true
  onScopeDispose(() => (isThere = false))

  async function begin(): Promise<void> {
    await dispatch('AssessmentStore/initAssessment')
    if (!isThere) return
    if (getters['AssessmentStore/getCurrentQuestion']) return onReady()
    // The button stays for another try.
    const text = localize('AssessmentPlayer.noQuestionsFound.label')
    await dispatch('ManagePopupStore/openErrorToaster', { text })
  }

  async function start(): Promise<void> {
    if (isStarting.value) return
    isStarting.value = true
    await begin().finally(() => (isStarting.value = false))
  }
  return { start, isStarting }
}
