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

/** Which components of the reader may be shown. A component is hidden after an error. */
const createDisplayRules = () => ({
  metaBlock: true,
  positionTracker: true,
  /** Also for the floating play button. */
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

const NETWORK_ERROR_MESSAGE = 'PublicationAudioManager.audio.mediaErrorConnectionError'

const messageKeys: Partial<Record<string, string>> = {
  [BookScrollEvents.METABLOCK_ERROR]: 'PresentPublication.error.bookMeta',
  [AudioPlayerEvents.ERROR]: 'PresentPublication.error.audioPlayer',
  [AudioPlayerEvents.NETWORK_ERROR]: NETWORK_ERROR_MESSAGE,
  [ErrorTypes.NETWORK_ERROR]: NETWORK_ERROR_MESSAGE,
  // No display rule hides this toolbar, because the user needs it to save or discard the changes.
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
/** The audio player emits the first type, the scrubber the second. */
const networkErrorTypes: string[] = [AudioPlayerEvents.NETWORK_ERROR, ErrorTypes.NETWORK_ERROR]
const narrationErrorTypes = [...networkErrorTypes, AudioPlayerEvents.ERROR]

const isEmptyDataError = (data: unknown): boolean =>
  (Object(data) as { error?: { name?: string } }).error?.name === ErrorTypes.EMPTY_DATA

/**
 * Returns a function that handles the errors of the reader's components. It hides the component that has failed and
 * shows a message. The rest of the reader keeps working.
 */
export function useComponentErrors(reportOpenError: (error: OpenError) => void) {
  const store = useAppStore()
  const displayRules = reactive(createDisplayRules())
  const hideComponent = (rule: DisplayRule): void => {
    displayRules[rule] = false
  }

  async function showToaster(type: string): Promise<void> {
    const message = messageKeys[type]
    await store.dispatch('ManagePopupStore/openErrorToaster', {
      // Without `text`, the toaster shows its default message.
      ...(message && { text: localize(message) }),
      ...(networkErrorTypes.includes(type) && {
        toasterIcon: 'ico-no-wifi' satisfies IconName,
        toasterClose: false,
      }),
    })
  }

  async function handleError(type: string, data?: unknown): Promise<void> {
    await store.dispatch('ManagePopupStore/finishLoader')
    if (type === BookScrollEvents.ERROR) {
      // The page of the reader shows the message. Nothing is hidden, because the text is requested again later, and the
      // user's position must then be saved.
      reportOpenError(Object(data) as OpenError)
      return
    }
    // The audio of an annotation or a selected text could not be loaded. The user sees the same message as for the
    // narration. But the narration has not failed, so it is neither paused nor moved.
    if (type === 'annotationAudioError' && isNetworkError(Object(data).error)) {
      await showToaster(ErrorTypes.NETWORK_ERROR)
      return
    }
    // This type does not contain the exact name of its display rule, so the general rule below does not apply. At
    // present, the header only reports unsupported types of publications, for which it shows nothing anyway.
    if (type === BookScrollEvents.METABLOCK_ERROR && isEmptyDataError(data)) hideComponent('metaBlock')
    // Most error types are the name of a display rule, with or without "Error": "readingAreaError" hides `readingArea`.
    const rule = type.replace(/Error$/, '')
    if (rule in displayRules) hideComponent(rule as DisplayRule)
    if (narrationErrorTypes.includes(type)) {
      await store.dispatch('PlaybackStore/pause')
      store.commit('PlaybackStore/setCurrentParaId', null)
      // The next click on play then continues after the last spoken word.
      void moveScrubberToLastSpokenWord(store)
    }
    await showToaster(type)
  }

  return { displayRules, handleError }
}
