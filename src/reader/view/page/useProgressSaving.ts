import { onBeforeUnmount, watch } from 'vue'
import { useAppStore } from '@/core/readerStore'

/** Saves the user's position and progress in a book when the page is hidden, and when the book closes. */
export function useProgressSaving(publicationId: string): void {
  const store = useAppStore()
  const { getters } = store
  const isCompilation = getters['PublicationStore/isCompilationOpen']

  function saveProgress(): void {
    const publication = { publicationId, type: getters['OpenParameterStore/getPublicationType'] }
    const isEmpty = getters['ProgressStore/isEmptyReadingPosition'](publication)
    if (isEmpty || isCompilation) return
    void store.dispatch('ProgressStore/saveUserActivity', { ...publication, isUrgent: true })
  }

  // Browsers and phones can close a hidden page without any further event.
  watch(
    () => getters['ContextStore/isWebBackground'] || getters['ContextStore/isAppInBackground'],
    (isHidden) => {
      if (isHidden) saveProgress()
    },
  )
  onBeforeUnmount(saveProgress)
}
