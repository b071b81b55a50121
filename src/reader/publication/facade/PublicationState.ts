import type { ScrollEvent } from '@/reader/publication/events/ScrollEvent'
import type { TypeStoreName } from '@/reader/publication/PublicationTypeStore'
import { HtmlScrollConstants } from '@/reader/publication/scrolling/HtmlScrollConstants'
import type { ScrollStrategy } from '@/reader/publication/scrolling/ScrollStrategy'
import type { OffsetPair } from '@/reader/text/stableOffsets'

export interface AnimatedScrollHandle {
  stop?: () => void
}

/** Loads that the opening of a publication has begun, before there is a page that shows it. */
export interface StartedLoads {
  meta: Promise<unknown>
  content?: Promise<void>
}

export interface PublicationState {
  scrollConstants: ScrollStrategy
  /** Empty after an unsupported publication type. */
  storeName: TypeStoreName | ''
  begunReading: StartedLoads | null
  animateScroll: AnimatedScrollHandle | null
  /** Playback was just started by the reader: the next move of the scrubber does not scroll. */
  paraPlayButtonPressed: boolean
  fabButtonPressed: boolean
  /** In px, margin included. */
  metaBlockHeigth: number
  /** The floating play button waits for the first stable scroll. */
  isFABDisabled: boolean
  isShownTextSelection: boolean
  scrollEvent: ScrollEvent | null
  isAudioStartPlaying: boolean
  /** Set while the scrubber is dragged. */
  skipCurrentLocatorChange: boolean
  transitionOver: boolean
  rotateScroll: boolean
  /** By publication and paragraph. */
  wordsStableOffsets: Record<string, Record<string, OffsetPair[]>>
  isApplyAllParams: boolean
  isScrollStabled: boolean
  /** What a step of scrolling line by line leaves below a pixel. */
  fractionalScrollRemainder: number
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
