import { onScopeDispose, ref, type Ref } from 'vue'
import { useAppStore } from '@/core/store'
import { localize } from '@/i18n/LocalizationService'

interface AssessmentStart {
  /** Starts the assessment, or continues the current one. Does nothing while it is already starting. */
  startAssessment: () => Promise<void>
  isStarting: Ref<boolean>
}

/** For a component that starts the assessment. `onReady` is called when the first question has loaded. */
export function useAssessmentStart(onReady: () => void): AssessmentStart {
  const { getters, dispatch } = useAppStore()
  const isStarting = ref(false)
  let isUnmounted = false
  onScopeDispose(() => (isUnmounted = true))

  async function loadFirstQuestion(): Promise<void> {
    await dispatch('AssessmentStore/initAssessment')
    if (isUnmounted) return
    if (getters['AssessmentStore/getCurrentQuestion']) return onReady()
    // The assessment has not started. The user sees a message, and can click the button again.
    const text = localize('AssessmentPlayer.noQuestionsFound.label')
    await dispatch('ManagePopupStore/openErrorToaster', { text })
  }

  async function startAssessment(): Promise<void> {
    if (isStarting.value) return
    isStarting.value = true
    await loadFirstQuestion().finally(() => (isStarting.value = false))
  }
  return { startAssessment, isStarting }
}
