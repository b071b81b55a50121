import type { ScrollEvent } from '@/reader/publication/events/ScrollEvent'
import type { TypeStoreName } from '@/reader/publication/PublicationTypeStore'
import { HtmlScrollConstants } from '@/reader/publication/scrolling/HtmlScrollConstants'
import type { ScrollStrategy } from '@/reader/publication/scrolling/ScrollStrategy'
import type { OffsetPair } from '@/reader/text/stableOffsets'

export interface AnimatedScrollHandle {
  stop?: () => void
}

/** The loads that `beginReading` has started before the page of the reader exists. */
export interface StartedLoads {
  meta: Promise<unknown>
  content?: Promise<void>
}

export interface PublicationState {
  scrollConstants: ScrollStrategy
  /** The store module for the type of the publication. Empty if the type is not supported. */
  storeName: TypeStoreName | ''
  /** Null until `beginReading` is called. */
  begunReading: StartedLoads | null
  /** Stops the scroll animation that is running. */
  animateScroll: AnimatedScrollHandle | null
  /** True from a click on a paragraph's play button until the first spoken word, to which the text does not scroll. */
  paraPlayButtonPressed: boolean
  /** Like `paraPlayButtonPressed`, but for the floating play button. */
  fabButtonPressed: boolean
  /** The height of the book header in px, including its margin. */
  metaBlockHeigth: number
  /** Whether the floating play button is disabled: while the text moves to the position at which it is opened. */
  isFABDisabled: boolean
  /** Whether the user can select text. This is only possible in books, and when the text has reached its position. */
  isShownTextSelection: boolean
  /** The last event of `BookScroll`. */
  scrollEvent: ScrollEvent | null
  /** True from the start of the narration until its first word, to which the text does not scroll. */
  isAudioStartPlaying: boolean
  /** True after the user has dragged the scrubber, until the narration continues in the visible text. Has no effect. */
  skipCurrentLocatorChange: boolean
  /** Whether the transition to the page of the reader has finished. */
  transitionOver: boolean
  /**
   * True while the text scrolls back to its old position, because its lines have changed after a rotation of the device
   * or with the side panel. This does not count as a move to another reading position.
   */
  rotateScroll: boolean
  /** Start and end of each word, by publication id and paragraph id. White space is not counted. */
  wordsStableOffsets: Record<string, Record<string, OffsetPair[]>>
  /** Whether the reader has applied all open parameters, so that the text is at its final position. */
  isApplyAllParams: boolean
  /** Whether the text is stable, and the user's notes and bookmarks are loaded or have failed to load. */
  isScrollStabled: boolean
  /**
   * When the text scrolls line by line, distances are rounded. This is the rest, which is added to the next distance.
   */
  fractionalScrollRemainder: number
  /** Where the top of the spoken line must be when the text scrolls line by line, in px. */
  scrubberPositionLineByLineMode: number | null
}

export const createPublicationState = (): PublicationState => ({
  scrollConstants: new HtmlScrollConstants(),
  storeName: 'BookStore',
  begunReading: null,
  animateScroll: null,
  paraPlayButtonPressed: false,
  fabButtonPressed: false,
  metaBlockHeigth: 0,
  isFABDisabled: true,
  isShownTextSelection: false,
  scrollEvent: null,
  isAudioStartPlaying: false,
  skipCurrentLocatorChange: false,
  transitionOver: false,
  rotateScroll: false,
  wordsStableOffsets: {},
  isApplyAllParams: false,
  isScrollStabled: false,
  fractionalScrollRemainder: 0,
  scrubberPositionLineByLineMode: null,
})
