import { computed, nextTick, onBeforeUnmount, onMounted, type Ref, shallowRef, watch } from 'vue'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { LayoutCoordinator } from '@/core/LayoutCoordinator'
import { useAppStore } from '@/core/readerStore'
import { setHighlightOverAnnotation } from '@/reader/narration/scrubber/setHighlightOverAnnotation'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { deserialize } from '@/reader/text/LocatorModel'
import { WordElementUtils } from '@/reader/text/WordElementUtils'

/** Position of the scrubber over the spoken line, in px. */
export interface ScrubberPosition {
  /** Distance from the top of the scrolled content. */
  top: number
  /** The height without the padding. It is the font size of the spoken word. */
  height: number
  /** Writing direction of the spoken word. */
  direction: string
  /** Rectangle of the spoken word, relative to the window. */
  wordRect?: DOMRect
  /** Rectangle of the visible part of the scrubber, relative to the window. */
  shapeRect?: DOMRect
  /** Whether the spoken word ends with a closing quotation mark. */
  endsWithQuote: boolean
}

interface ScrubberPlacement {
  position: Readonly<Ref<ScrubberPosition>>
  /** Element of the spoken word. */
  word: Readonly<Ref<Element | null>>
  isShown: Readonly<Ref<boolean>>
  updatePosition: () => void
}

const LAYOUT_ID = 'scrubberLayoutId'
/** Fonts whose letters are too high in their line on some systems, see `hasRaisedLetters`. */
const raisedFonts = /Garamond1689|GoudyHandtooled/
const quoteAtEnd = /[\u2019\u201D']$/

/** Returns the element that contains only this word. If the text has no such element yet, adds it to the text. */
const getOrCreateWordElement = (locator: string | null): Element | null =>
  locator === null ? null : (WordElementUtils.getWordDomWrapper(deserialize(locator)) ?? null)

/** Calls `onResize` when the parent of an element changes its size. */
function observeParentSize(element: Readonly<Ref<HTMLElement | null>>, onResize: () => void): void {
  // Images and the book header change the content box of the text column. The space above the text is padding, which
  // only changes the border box. So both boxes are observed.
  const boxes = ['content-box', 'border-box'] as const
  const observers = boxes.map((box) => ({ box, observer: new ResizeObserver(onResize) }))
  watch(element, (current) => {
    for (const { box, observer } of observers) {
      observer.disconnect()
      if (current?.parentElement) observer.observe(current.parentElement, { box })
    }
  })
  onBeforeUnmount(() => observers.forEach(({ observer }) => observer.disconnect()))
}

/**
 * Keeps the scrubber over the spoken line. While the user drags it, it is at `draggedY` instead.
 *
 * `root` is the element of the scrubber, `shape` its visible part. `getRenderedRange` returns another object when other
 * paragraphs are rendered.
 */
export function useScrubberPosition(
  root: Readonly<Ref<HTMLElement | null>>,
  shape: Readonly<Ref<HTMLElement | null>>,
  getRenderedRange: () => unknown,
  draggedY: Readonly<Ref<number | undefined>>,
): ScrubberPlacement {
  const { getters } = useAppStore()
  const position = shallowRef<ScrubberPosition>({
    top: 0,
    height: 0,
    direction: 'auto',
    endsWithQuote: false,
  })
  const word = shallowRef<Element | null>(null)
  const locator = computed(() => getters['PlaybackStore/getCurrentLocator'])

  const isNarrated = computed(() => {
    const bookId = getters['PlaybackStore/getCurrentBookId']
    const paraId = getters['PlaybackStore/getCurrentParaId']
    return Boolean(bookId && paraId && getters['PublicationStore/isElementVoiced'](bookId, paraId))
  })
  const isShown = computed(() => {
    // While word times load, the spoken word is unknown. The scrubber then stays where it is.
    if (getters['PlaybackStore/isPreloading'] && getters['PlaybackStore/isPlaying']) return true
    const isWordKnown = isNarrated.value && locator.value !== null && word.value !== null
    if (!isWordKnown) return false
    return !getters['CompilationsStore/isEditMode'] && getters['PlaybackStore/isDisplayScrubber']
  })

  /** Returns true for headings with `raisedFonts` on phones, macOS and Linux, and in Safari. */
  function hasRaisedLetters(element: Element, { fontFamily }: CSSStyleDeclaration): boolean {
    const isAffectedSystem =
      getters['ContextStore/isDevice'] ||
      getters['ContextStore/isOsx'] ||
      getters['ContextStore/isLinux'] ||
      getters['ContextStore/isSafari']
    if (!isAffectedSystem || !raisedFonts.test(fontFamily)) return false
    const paragraph = element.closest('[data-before]')
    return paragraph !== null && ContentDomUtils.isHeader(paragraph)
  }

  function measurePosition(wordElement: Element): ScrubberPosition {
    // A word that is broken over two lines has two rectangles. The scrubber is placed on its first line.
    const wordRect = wordElement.getClientRects()[0]
    if (!wordRect || !getters['PublicationStore/getScrollElement']()) {
      return { ...position.value, top: 0, height: 0, direction: 'ltr' }
    }
    const style = getComputedStyle(wordElement)
    const fontSize = parseInt(style.fontSize, 10) || 0
    const rootHeight = root.value?.getBoundingClientRect().height
    const y = draggedY.value ?? getters['PublicationStore/getElementYPos'](wordElement)
    const wordTop = getters['PublicationStore/getElementTopOffset'](y)
    // `rootHeight` is the padding plus the old content height. The padding does not change.
    const newRootHeight =
      rootHeight === undefined ? wordRect.height : rootHeight - position.value.height + fontSize
    const centeredTop = wordTop + (wordRect.height - newRootHeight) / 2
    const raisedTop = wordTop - (fontSize || wordRect.height) / 4
    return {
      top: hasRaisedLetters(wordElement, style) ? raisedTop : centeredTop,
      height: fontSize,
      direction: wordElement.closest('[dir]')?.getAttribute('dir') ?? 'ltr',
      wordRect,
      shapeRect: shape.value?.getBoundingClientRect(),
      endsWithQuote: quoteAtEnd.test(wordElement.textContent),
    }
  }

  function updatePosition(): void {
    if (word.value && !word.value.isConnected) word.value = getOrCreateWordElement(locator.value)
    if (!isShown.value || !word.value) return
    const { direction } = position.value
    position.value = measurePosition(word.value)
    // `shape` has different margins on its two sides. If the writing direction changes, they are swapped, and `shape`
    // moves. Its new position is only known after rendering, so everything is measured again then.
    if (position.value.direction !== direction) {
      void nextTick(() => {
        if (word.value) position.value = measurePosition(word.value)
      })
    }
  }

  /** Adds the element of the next word to the text in advance. Doing this later would delay the scrubber. */
  function createNextWordElement(): void {
    const bookId = getters['PlaybackStore/getCurrentBookId']
    const paraId = getters['PlaybackStore/getCurrentParaId']
    if (!bookId || !paraId || !locator.value) return
    const words = getters['PublicationStore/getParagraphAlignment'](bookId, paraId)?.[1] ?? []
    const nextWord = words[words.indexOf(locator.value) + 1]
    getOrCreateWordElement(nextWord ?? null)
  }

  function moveToSpokenWord(): void {
    word.value = getOrCreateWordElement(locator.value)
    updatePosition()
  }

  let nextWordTimer: ReturnType<typeof setTimeout> | undefined
  watch(
    locator,
    (current) => {
      if (current === null) return
      moveToSpokenWord()
      clearTimeout(nextWordTimer)
      nextWordTimer = setTimeout(createNextWordElement)
    },
    { immediate: true },
  )
  watch(isShown, () => nextTick(updatePosition))
  watch([word, isShown], () => setHighlightOverAnnotation(isShown.value ? word.value : null))
  // The side panel changes the width of the text.
  watch(
    () => getters['ManagePopupStore/isPopupOpened'](PopupNames.EXTRAS_POPUP),
    () => nextTick(updatePosition),
  )
  // When other paragraphs are rendered, the text only has its final position in the next tick.
  watch(getRenderedRange, () => nextTick(moveToSpokenWord))

  // The scrubber must move when something above the spoken line changes its height.
  observeParentSize(root, updatePosition)
  onMounted(() =>
    LayoutCoordinator.register({
      id: LAYOUT_ID,
      layout({ events }) {
        if (events.resizing) updatePosition()
      },
    }),
  )
  onBeforeUnmount(() => {
    clearTimeout(nextWordTimer)
    setHighlightOverAnnotation(null)
    LayoutCoordinator.unregister(LAYOUT_ID)
  })

  return { position, word, isShown, updatePosition }
}
