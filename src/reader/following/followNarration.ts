import type { Router } from 'vue-router'
import { AppConstants } from '@/core/constants/AppConstants'
import { ReaderLayoutConstants } from '@/core/constants/reader/ReaderLayoutConstants'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/readerStore'
import { afterPaint } from '@/core/utilities/afterPaint'
import { followInFrame } from '@/reader/following/followInFrame'
import {
  getReadingViewportHeight,
  lineHandlers,
  openParagraph,
  runLineHandlers,
} from '@/reader/following/lineHandlers'
import { ScrubberLocatorStruct } from '@/reader/following/ScrubberLocatorStruct'
import { animatedScrollToDelta, scrollFlagged } from '@/reader/publication/scrolling/scrollCommands'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { deserialize, InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'
import { readingWindow } from '@/reader/text/readingWindow'

const { TOOLBAR_HEIGHT } = ReaderLayoutConstants
const DRAWN_PARAGRAPHS = `.${AppConstants.SCROLL_LIST_CLASS} > .${AppConstants.SCROLL_ITEM_CLASS}`

const logger = getLogger('PublicationScrollLogicService')

function markAnnotations(store: AppStore, word: string | null): void {
  const publicationId = store.getters['OpenParameterStore/getPublicationId']
  const annIds = store.getters['AnnotationsStore/annotationsIdsByLocator'](word, publicationId)
  if (!word || !annIds.length) return
  const targetParaId = ContentDomUtils.locatorToParaId(word)
  store.commit('AnnotationsStore/selectActiveAnnotation', { annIds, targetParaId })
}

/** The press that started this narration has already brought its word into view. */
function isFirstWordAfterPress(store: AppStore): boolean {
  if (store.getters['PublicationStore/getParaPlayButtonPressed']) {
    store.commit('PublicationStore/setParaPlayButtonPressed', false)
    return true
  }
  if (!store.getters['PublicationStore/getFabButtonPressed']) return false
  store.commit('PublicationStore/setFabButtonPressed', false)
  return true
}

function findPreviousWord(store: AppStore, current: ScrubberLocatorStruct): string | null {
  const publicationId = store.getters['OpenParameterStore/getPublicationId']
  const before = store.getters['PublicationStore/getPreviousLocator'](
    publicationId,
    current.getLocator().startLocator,
  )
  const word =
    before ??
    store.getters['PublicationStore/getClosestAlignmentLocator'](
      publicationId,
      store.getters['PublicationStore/getThirdScreenLocator'](),
    )
  return word ? toWordText(word) : null
}

const toWordText = (word: string | InTextLocator | InTextRangeLocator): string => {
  const locator = typeof word === 'string' ? deserialize(word) : word
  return locator instanceof InTextLocator
    ? new InTextRangeLocator(locator, locator).serialize()
    : locator.serialize()
}

const getParagraphNumber = (word: ScrubberLocatorStruct): number =>
  word.getLocator().startLocator._paragraphNumber

function isPageTurned(current: ScrubberLocatorStruct, previous: ScrubberLocatorStruct): boolean {
  return (
    (previous.isInsideViewPort() && !current.isInsideViewPort()) ||
    (!previous.isInsideBottomBorder() && !current.isInsideBottomBorder()) ||
    (!previous.isInsideTopBorder() && !current.isInsideTopBorder())
  )
}

/** Whoever jumps far away sees none of it until the text of that place has come. */
function isDrawnTextInView(): boolean {
  const paragraphs = [...document.querySelectorAll(DRAWN_PARAGRAPHS)]
  const top = paragraphs[0]?.getBoundingClientRect().top ?? 0
  const bottom = paragraphs.at(-1)?.getBoundingClientRect().bottom ?? 0
  return top < innerHeight && bottom > 0
}

async function turnPage(store: AppStore, word: string, before: string): Promise<void> {
  // Seen between a new layout and the return of the text to its place, a word only seems to have left the screen.
  await afterPaint()
  const [current, previous] = [
    new ScrubberLocatorStruct(store, word),
    new ScrubberLocatorStruct(store, before),
  ]
  if (store.getters['ContextStore/getIsScrolling'] || !isPageTurned(current, previous)) return
  const [top, height] = [current.getTop(), current.getHeight()]
  const isNextLine = current.getParaId() === previous.getParaId() && previous.isInsideViewPort()
  const roomBelow = top < innerHeight - TOOLBAR_HEIGHT ? innerHeight - top - height : height
  const delta = isNextLine ? getReadingViewportHeight(store) - roomBelow : top - readingWindow.getTop()
  const isFar = Math.abs(getParagraphNumber(current) - getParagraphNumber(previous)) > 1
  const duration = isFar ? AppConstants.NOT_AUDIO_CONTENT_SCROLL_SPEED : AppConstants.TEXT_SCROLL_SPEED
  await scrollFlagged(store, () => animatedScrollToDelta(store, delta, duration))
}

/** Keeps the spoken word in view. Called for every word, so it measures only the word and the one before it. */
export async function followNarration(
  store: AppStore,
  router: Router,
  word: string | null,
  previousWord: string | null | undefined,
  isSkipped: boolean,
): Promise<void> {
  const { getters } = store
  const isStart = getters['PublicationStore/getIsAudioStartPlaying']
  const isDragged = getters['PublicationStore/getSkipCurrentLocatorChange']
  const forgetStart = (): void => store.commit('PublicationStore/setIsAudioStartPlaying', false)

  markAnnotations(store, getters['PlaybackStore/getCurrentLocator'])
  const isFollowed =
    getters['PlaybackStore/isAudioPlaying'] && !getters['ContextStore/isAppInBackground'] && !isSkipped
  if (!isFollowed || !word) return
  const isAfterPress = isFirstWordAfterPress(store)
  if (getters['OpenParameterStore/isPreviewMode']) {
    if (isStart) forgetStart()
    followInFrame(store, word, isStart || isAfterPress ? undefined : previousWord)
    return
  }
  if (isAfterPress) return
  if (!getters['PublicationStore/getScrollContainer']()) {
    logger.error('scrollContainer does not inited before position scrubber inside book')
    return
  }
  const current = new ScrubberLocatorStruct(store, word)
  if (isStart) {
    if (isDragged && current.isInsideReadingArea()) {
      store.commit('PublicationStore/setSkipCurrentLocatorChange', false)
    }
    forgetStart()
    return
  }
  const before = previousWord ?? findPreviousWord(store, current)
  if (!before) return
  const previous = new ScrubberLocatorStruct(store, before)
  const move = { store, router, current, previous }
  // Line by line, whoever scrolls away stops the voice: words out of sight were moved there by a new layout.
  const words = [current, previous]
  const isLost =
    words.every((word) => !word.isInsideReadingArea()) ||
    (current.element !== null && words.every((word) => !word.isInsideViewPort()))
  if (isLost || getters['ReadingSettingsStore/getIsPageInDefaultScrollingMode']) {
    if (!current.element) {
      // The voice has left out many silent paragraphs. Who reads far away from it stays there.
      if (previous.isInsideViewPort()) await openParagraph(move)
      return
    }
    const isFree = !getters['ContextStore/getIsScrolling']
    if (isFree && isPageTurned(current, previous) && isDrawnTextInView()) {
      await turnPage(store, word, before)
    }
    return
  }
  if (await runLineHandlers(lineHandlers, move)) {
    forgetStart()
  } else {
    logger.error(
      `Did not find handler for positioning book and scrubber by locators from  ${before} to ${word}`,
    )
  }
}
