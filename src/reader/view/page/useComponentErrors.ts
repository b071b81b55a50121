import { reactive } from 'vue'
import type { IconName } from '@/controls/icons/icons'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { useAppStore } from '@/core/readerStore'
import { localize } from '@/i18n/LocalizationService'
import { AudioPlayerEvents } from '@/reader/narration/AudioPlayerEvents'
import { isNetworkError } from '@/core/isNetworkError'
import type { OpenError } from '@/reader/opening/OpenError'
import { BookScrollEvents } from '@/reader/publication/events/BookScrollEvents'
import { moveScrubberToLastSpokenWord } from '@/reader/following/restoreScrubber'

const createDisplayRules = () => ({
  metaBlock: true,
  positionTracker: true,
  progressToolbar: true,
  readingArea: true,
  searchNavigation: true,
  selection: true,
  contextMenu: true,
  annSidebar: true,
  paraNoteContextMenu: true,
  essayTaskPopup: true,
})

type DisplayRule = keyof ReturnType<typeof createDisplayRules>

const NETWORK_MESSAGE = 'PublicationAudioManager.audio.mediaErrorConnectionError'

const messages: Partial<Record<string, string>> = {
  [BookScrollEvents.METABLOCK_ERROR]: 'PresentPublication.error.bookMeta',
  [AudioPlayerEvents.ERROR]: 'PresentPublication.error.audioPlayer',
  [AudioPlayerEvents.NETWORK_ERROR]: NETWORK_MESSAGE,
  [ErrorTypes.NETWORK_ERROR]: NETWORK_MESSAGE,
  // The toolbar itself stays: without it the edits could be neither saved nor dropped.
  compilationEditToolbarError: 'PresentPublication.error.compilationEditToolbar',
  positionTrackerError: 'PresentPublication.error.positionTracker',
  progressToolbarError: 'PresentPublication.error.progressToolbar',
  readingAreaError: 'PresentPublication.error.readingArea',
  searchNavigationError: 'PresentPublication.error.searchNavigation',
  selectionError: 'PresentPublication.error.selection',
  annSidebarError: 'PresentPublication.error.annSidebar',
  paraNoteContextMenu: 'PresentPublication.error.paraNotes',
  essayTaskPopupError: 'PresentPublication.error.essay',
  testEditorError: 'PresentPublication.error.Test',
  annotationAudioError: 'PresentPublication.error.annotationAudio',
}
const networkErrors: string[] = [AudioPlayerEvents.NETWORK_ERROR, ErrorTypes.NETWORK_ERROR]
const narrationErrors = [...networkErrors, AudioPlayerEvents.ERROR]

const isForGood = (data: unknown): boolean =>
  (Object(data) as { error?: { name?: string } }).error?.name === ErrorTypes.EMPTY_DATA

/** A child that fails disappears and says so; text and sound go on. */
export function useComponentErrors(reportOpenError: (error: OpenError) => void) {
  const store = useAppStore()
  const displayRules = reactive(createDisplayRules())
  const hide = (rule: DisplayRule): void => {
    displayRules[rule] = false
  }

  async function showToaster(type: string): Promise<void> {
    const message = messages[type]
    await store.dispatch('ManagePopupStore/openErrorToaster', {
      // Without a text the toaster has its own words.
      ...(message && { text: localize(message) }),
      ...(networkErrors.includes(type) && {
        toasterIcon: 'ico-no-wifi' satisfies IconName,
        toasterClose: false,
      }),
    })
  }

  async function handleError(type: string, data?: unknown): Promise<void> {
    await store.dispatch('ManagePopupStore/finishLoader')
    if (type === BookScrollEvents.ERROR) {
      hide('readingArea')
      reportOpenError(Object(data) as OpenError)
      return
    }
    // The narration was not concerned, and keeps its place.
    if (type === 'annotationAudioError' && isNetworkError(Object(data).error)) {
      await showToaster(ErrorTypes.NETWORK_ERROR)
      return
    }
    if (type === BookScrollEvents.METABLOCK_ERROR && isForGood(data)) hide('metaBlock')
    // "readingAreaError" hides `readingArea`.
    const rule = type.replace(/Error$/, '')
    if (rule in displayRules) hide(rule as DisplayRule)
    if (narrationErrors.includes(type)) {
      await store.dispatch('PlaybackStore/pause')
      store.commit('PlaybackStore/setCurrentParaId', null)
      // The next press goes on behind what was heard last.
      void moveScrubberToLastSpokenWord(store)
    }
    await showToaster(type)
  }

  return { displayRules, handleError }
}
