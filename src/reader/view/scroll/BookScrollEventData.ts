import type { BookScrollEvents } from '@/reader/publication/BookScrollEvents'
import type { EditMenuContext } from '@/reader/view/scroll/compilation/EditControlsEvent'

/** What the events of the book scroll carry, as far as their readers must know. */
export interface BookScrollEventData {
  [BookScrollEvents.STABLE]: {
    scrollSelector: string
    isMetaBlockInViewport: boolean
    isScrolling: false
    isFirstStableAfterMount: boolean
  }
  [BookScrollEvents.ON_READING_AREA_CHANGE]: {
    isMetaBlockInViewport: boolean
    isTooFar: boolean
    isScrolling: boolean
  }
  [BookScrollEvents.STOP]: { isTooFar: () => boolean }
  [BookScrollEvents.ON_ITEM_CLICK]: { event: MouseEvent }
  [BookScrollEvents.COPY_EVENT]: { event: KeyboardEvent }
  [BookScrollEvents.SPACE_PRESSED_EVENT]: { event: KeyboardEvent }
  [BookScrollEvents.OPEN_COMPILATION_EDIT_MENU]: EditMenuContext
}
