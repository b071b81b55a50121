import { isForPage } from '@/core/utilities/isForPage'
import { scrollBy } from '@/reader/publication/scrolling/scrollCommands'
import {
  endSelection,
  type GestureContext,
  stopScrollAndNarration,
} from '@/reader/selection/gestures/GestureContext'
import { SelectionDirections } from '@/reader/selection/selectionTypes'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { findWordOnAdjacentLine } from '@/reader/text/findWordOnAdjacentLine'
import { deserialize, InTextRangeLocator } from '@/reader/text/LocatorModel'
import { findFirstLineRect } from '@/reader/text/findFirstLineRect'
import { readerViewport } from '@/reader/text/readerViewport'
import { iterateWords, type WordStep } from '@/reader/text/iterateWords'

const lineSteps: Partial<Record<string, WordStep>> = { ArrowDown: 1, ArrowUp: -1 }
const wordSteps: Partial<Record<string, WordStep>> = { ArrowRight: 1, ArrowLeft: -1 }
const MARKS = ContentDomUtils.getMarkSelector()

/** A word and the one up to which the selection goes on from it. */
interface Ends {
  anchor: InTextRangeLocator
  moving: InTextRangeLocator
}

const isPlain = ({ altKey, ctrlKey, metaKey }: KeyboardEvent): boolean => !altKey && !ctrlKey && !metaKey

function isInSight(word: InTextRangeLocator): boolean {
  const box = findFirstLineRect(word, document)
  return box !== undefined && box.top > readerViewport.getTop() && box.bottom < readerViewport.getBottom()
}

/**
 * Shift with an arrow selects a word in sight, and more of them from there. The arrows alone then go on to other words,
 * and Enter presses a mark that lies there.
 */
export function createKeyHandlers(host: GestureContext) {
  const { store, engine } = host
  const { getters } = store
  /** What the keys have selected last, and the word that the voice had come to. */
  let chosen: InTextRangeLocator | null = null
  let spokenThen: string | null = null
  let isHeld = false

  const getParagraphs = (): Element[] => {
    const container = document.querySelector(engine.containerSelector)
    return container ? ContentDomUtils.getParagraphElements(container) : []
  }

  /** Whoever goes on does so where he was, or where the voice is by now. */
  function findFirst(paragraphs: Element[]): InTextRangeLocator | undefined {
    const spoken = getters['PlaybackStore/getCurrentLocator']
    const places = [spoken === spokenThen ? chosen : null, deserialize(spoken ?? '')]
    const known = places.find((place) => place instanceof InTextRangeLocator && isInSight(place))
    const place = known instanceof InTextRangeLocator ? known.startLocator : undefined
    return iterateWords(place ?? getters['PublicationStore/getThirdScreenLocator'](), 1, paragraphs).next()
      .value
  }

  /** Nothing when the selected text is not drawn any more. */
  function findEnds(paragraphs: Element[]): Ends | undefined {
    const { decoratedLocator: range, direction } = engine
    if (!range) return undefined
    const first = iterateWords(range.startLocator, 1, paragraphs).next().value
    const last = iterateWords(range.endLocator, -1, paragraphs).next().value
    if (!first || !last) return undefined
    return direction === SelectionDirections.TOP
      ? { anchor: last, moving: first }
      : { anchor: first, moving: last }
  }

  function findNext(word: InTextRangeLocator, key: string, paragraphs: Element[]): InTextRangeLocator {
    const lineStep = lineSteps[key]
    if (lineStep) return findWordOnAdjacentLine(word, lineStep, paragraphs) ?? word
    const paragraph = ContentDomUtils.getParaByRangeLocator(word)
    const isMirrored = paragraph !== null && getComputedStyle(paragraph).direction === 'rtl'
    const step = wordSteps[key] === (isMirrored ? -1 : 1) ? 1 : -1
    return iterateWords(step > 0 ? word.endLocator : word.startLocator, step, paragraphs).next().value ?? word
  }

  function reveal(word: InTextRangeLocator): void {
    const box = findFirstLineRect(word, document)
    if (!box) return
    const above = box.top - box.height - readerViewport.getTop()
    const below = box.bottom + box.height - readerViewport.getBottom()
    if (above < 0 || below > 0) scrollBy(store, above < 0 ? above : below)
  }

  async function select({ key, shiftKey, repeat }: KeyboardEvent): Promise<void> {
    const paragraphs = getParagraphs()
    const ends = findEnds(paragraphs)
    const word = ends ? findNext(ends.moving, key, paragraphs) : findFirst(paragraphs)
    if (!word) return
    stopScrollAndNarration(host)
    // Tab leads on into the menu.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
    if (!ends) host.report({ type: 'startSelection' })
    engine.selectWords(ends && shiftKey ? ends.anchor : word, word)
    chosen = engine.decoratedLocator
    spokenThen = getters['PlaybackStore/getCurrentLocator']
    reveal(word)
    isHeld = repeat
    if (isHeld) host.report({ type: 'processSelection', data: engine })
    else await endSelection(host)
  }

  function pressMark(event: KeyboardEvent): void {
    const [word] = document.getElementsByClassName(engine.notaClassName)
    const mark = event.target === document.body ? word?.closest<HTMLElement>(MARKS) : undefined
    if (!mark) return
    event.preventDefault()
    void store.dispatch('ReadingSettingsStore/clearSelection')
    mark.click()
  }

  return {
    async keydown(event: KeyboardEvent): Promise<void> {
      if (event.defaultPrevented || !isPlain(event) || !isForPage(event)) return
      if (event.key === 'Enter') pressMark(event)
      if (!(event.key in lineSteps) && !(event.key in wordSteps)) return
      const isOwn = chosen !== null && engine.decoratedLocator === chosen
      if (!event.shiftKey && !isOwn) return
      event.preventDefault()
      await select(event)
    },
    async keyup(): Promise<void> {
      if (!isHeld) return
      isHeld = false
      await endSelection(host)
    },
  }
}
