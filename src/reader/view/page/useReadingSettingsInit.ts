import { watch } from 'vue'
import { AppConstants } from '@/core/constants/AppConstants'
import { HighlightModes } from '@/core/constants/materials/HighlightModes'
import { useAppStore } from '@/core/readerStore'

/**
 * Initialises the reading settings when the metadata of the open publication are loaded, and again when its text is
 * loaded, because the direction and fonts depend on the text. Also applies the dark theme.
 */
export function useReadingSettingsInit(): void {
  const store = useAppStore()
  const { getters } = store
  const getPublicationId = (): string => getters['OpenParameterStore/getPublicationId']

  watch(
    () =>
      [
        getters['PublicationStore/getMeta'](getPublicationId()),
        getters['PublicationStore/contentLength'],
      ] as const,
    async ([meta]) => {
      if (!meta) return
      await store.dispatch('ReadingSettingsStore/initReadingSettings', {
        bookId: getPublicationId(),
        audioSpeed: ('wordsPerMinute' in meta && meta.wordsPerMinute) || AppConstants.DEFAULT_AUDIO_SPEED,
        highlightMode: HighlightModes.DARKEN,
        scrollingMode: AppConstants.DEFAULT_SCROLLING_MOD,
        lang: meta.language ?? 'en',
      })
    },
    { immediate: true },
  )
  watch(
    () => getters['ReadingSettingsStore/isNightTheme'],
    (isNight) => store.dispatch('ContextStore/setVuetifyDarkMode', isNight),
    { immediate: true },
  )
}
