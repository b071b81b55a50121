import type { Router } from 'vue-router'
import { ReaderLayoutConstants } from '@/core/constants/reader/ReaderLayoutConstants'
import type { AppStore } from '@/core/readerStore'
import type { ScrubberLocatorStruct } from '@/reader/following/ScrubberLocatorStruct'
import { beginRequest } from '@/reader/narration/beginRequest'
import { PublicationNavigateLogicService } from '@/reader/opening/PublicationNavigateLogicService'
import { animatedScrollToDelta, scrollBy, scrollFlagged } from '@/reader/publication/scrolling/scrollCommands'

const { TOOLBAR_HEIGHT } = ReaderLayoutConstants
/** In font sizes. */
const LARGEST_LINE_STEP = 1.66
const LARGEST_PARAGRAPH_GAP = 200

interface Move {
  store: AppStore
  router: Router
  current: ScrubberLocatorStruct
  previous: ScrubberLocatorStruct
}

/** Brings the spoken line to where the line before it stood; false leaves it to the next handler. */
export type LineHandler = (move: Move) => boolean | Promise<boolean>

const isSameParagraph = ({ current, previous }: Move): boolean => current.getParaId() === previous.getParaId()

export function getReadingViewportHeight(store: AppStore): number {
  const { top, bottom } = store.getters['PublicationStore/getVisibleArea']()
  return bottom - top
}

const stayOnLine: LineHandler = ({ current, previous }) => current.getTopDist(previous) === 0

const stepToNextLine: LineHandler = ({ store, current, previous }) => {
  const distance = current.getTopDist(previous)
  const fontSize = previous.element ? Number.parseFloat(getComputedStyle(previous.element).fontSize) : 0
  if (distance <= 0 || distance > LARGEST_LINE_STEP * fontSize) return false
  scrollBy(store, distance)
  return true
}

const moveInParagraph: LineHandler = async (move) => {
  if (!isSameParagraph(move)) return false
  const { store, current, previous } = move
  await scrollFlagged(store, () => scrollBy(store, current.getTopDist(previous)))
  return true
}

const getParagraph = (word: ScrubberLocatorStruct): HTMLElement | null =>
  document.getElementById(word.getParaId())

const moveToNearParagraph: LineHandler = (move) => {
  const { store, current, previous } = move
  const [to, from] = [getParagraph(current), getParagraph(previous)]
  if (isSameParagraph(move) || !to || !from || to.querySelector('img') || from.querySelector('img')) {
    return false
  }
  const gap = to.getBoundingClientRect().top - from.getBoundingClientRect().bottom
  if (gap >= LARGEST_PARAGRAPH_GAP) return false
  scrollBy(store, current.getTopDist(previous))
  return true
}

/** The distance that puts the spoken word on the kept line; what is below a pixel waits for the next time. */
function getHeldDistance({ store, current, previous }: Move): number {
  const { getters } = store
  const kept = getters['PublicationStore/getScrubberPositionLineByLineMode']
  const isKept = kept !== null && kept > 0 && kept < getReadingViewportHeight(store)
  if (!isKept) store.commit('PublicationStore/updateScrubberPositionLineByLineMode', previous.rect.top)
  const exact =
    current.getTopDistNoRound(previous) +
    getters['PublicationStore/getFractionalScrollRemainder'] +
    (isKept ? previous.rect.top - kept : 0)
  const distance = Math.round(exact)
  store.commit('PublicationStore/updateFractionalScrollRemainder', exact - distance)
  const isOutOfSight = !current.isInsideViewPort() && !previous.isInsideViewPort()
  const isSameWord = current.serializedLocator === previous.serializedLocator
  return isOutOfSight && isSameWord ? distance + current.getTop() - TOOLBAR_HEIGHT : distance
}

const holdLine: LineHandler = async (move) => {
  const { store, current } = move
  await store.dispatch('PlaybackStore/pause')
  const isNewest = beginRequest(store)
  const distance = getHeldDistance(move)
  const isDrawn = getParagraph(current) !== null
  if (isDrawn) await scrollFlagged(store, () => animatedScrollToDelta(store, distance))
  if (isNewest()) await store.dispatch('PlaybackStore/playFromLocator', { locator: current.getLocator() })
  return isDrawn
}

export const openParagraph: LineHandler = async ({ store, router, current }) => {
  await PublicationNavigateLogicService.openPublication(store, router, { paragraphId: current.getParaId() })
  return false
}

export const jumpHandlers = [moveToNearParagraph, holdLine, openParagraph]
export const lineHandlers = [stayOnLine, stepToNextLine, moveInParagraph, ...jumpHandlers]

export async function runLineHandlers(handlers: LineHandler[], move: Move): Promise<boolean> {
  for (const handle of handlers) {
    if (await handle(move)) return true
  }
  return false
}
