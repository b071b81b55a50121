import type { BookScrollEvents } from '@/reader/publication/events/BookScrollEvents'
import type { EditMenuContext } from '@/reader/publication/events/EditControlsEvent'
import type { MaterialEvent } from '@/reader/publication/events/MaterialEvent'
import type { ScrubberEvent } from '@/reader/publication/events/ScrubberEvent'

/** Reports that the text has reached its position and no longer moves. */
export interface StableEventData {
  scrollSelector: string
  isMetaBlockInViewport: boolean
  isScrolling: false
  isFirstStableAfterMount: boolean
}

/** Reports that the text has been scrolled. */
export interface ReadingAreaChange {
  isMetaBlockInViewport: boolean
  /** Whether the user has scrolled beyond the rendered paragraphs. */
  isTooFar: boolean
  isScrolling: boolean
}

type Events = typeof BookScrollEvents

/**
 * The events of `BookScroll`, the component that shows the text. Other components receive them through
 * `useScrollEvents`.
 */
export type ScrollEvent =
  | { type: Events['DATA_FETCHED' | 'REOPEN_ON_ROTATE'] }
  | { type: Events['STABLE']; data: StableEventData }
  | { type: Events['ON_READING_AREA_CHANGE']; data: ReadingAreaChange }
  | { type: Events['STOP']; data: { isTooFar?: () => boolean } }
  | { type: Events['ON_ITEM_CLICK']; data: { event: MouseEvent } }
  | { type: Events['COPY_EVENT' | 'SPACE_PRESSED_EVENT']; data: { event: KeyboardEvent } }
  | { type: Events['MATERIAL_EVENT']; data: MaterialEvent }
  | { type: Events['OPEN_COMPILATION_EDIT_MENU']; data: EditMenuContext }
  | { type: Events['ERROR']; data: unknown }
  | ScrubberEvent
