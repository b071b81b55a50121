import { computed, nextTick, onBeforeUnmount, onMounted, type Ref, shallowRef, watch } from 'vue'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { LayoutCoordinator } from '@/core/LayoutCoordinator'
import { useAppStore } from '@/core/readerStore'
import { lightMarkedWord } from '@/reader/narration/scrubber/lightMarkedWord'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { deserialize } from '@/reader/text/LocatorModel'
import { WordElementUtils } from '@/reader/text/WordElementUtils'

/** Where the band lies over the line, and the boxes by which the word in it is marked; in px. */
export interface BandPlace {
  top: number
  height: number
  direction: string
  word?: DOMRect
  band?: DOMRect
  endsWithQuote: boolean
}

interface Band {
  place: Readonly<Ref<BandPlace>>
  word: Readonly<Ref<Element | null>>
  isShown: Readonly<Ref<boolean>>
  reposition: () => void
}

const LAYOUT_ID = 'scrubberLayoutId'
const liftedFonts = /Garamond1689|GoudyHandtooled/
const quoteAtEnd = /[\u2019\u201D']$/

const findWord = (locator: string | null): Element | null =>
  locator === null ? null : (WordElementUtils.getWordDomWrapper(deserialize(locator)) ?? null)

/**
 * Keeps the band on the word that is spoken now. Everything is measured first, then written at once.
 * While the band is dragged, `draggedY` stands for the word's own height on the screen.
 */
export function useBand(
  frame: Readonly<Ref<HTMLElement | null>>,
  shape: Readonly<Ref<HTMLElement | null>>,
  getRenderedRange: () => unknown,
  draggedY: Readonly<Ref<number | undefined>>,
): Band {
  const { getters } = useAppStore()
  const place = shallowRef<BandPlace>({ top: 0, height: 0, direction: 'auto', endsWithQuote: false })
  const word = shallowRef<Element | null>(null)
  const locator = computed(() => getters['PlaybackStore/getCurrentLocator'])

  const isVoiced = computed(() => {
    const [bookId, paraId] = [
      getters['PlaybackStore/getCurrentBookId'],
      getters['PlaybackStore/getCurrentParaId'],
    ]
    return Boolean(bookId && paraId && getters['PublicationStore/isElementVoiced'](bookId, paraId))
  })
  const isShown = computed(
    () =>
      (getters['PlaybackStore/isPreloading'] && getters['PlaybackStore/isPlaying']) ||
      (isVoiced.value &&
        locator.value !== null &&
        word.value !== null &&
        !getters['CompilationsStore/isEditMode'] &&
        getters['PlaybackStore/isDisplayScrubber']),
  )

  /** These fonts stand high in their line on these systems. */
  function isLifted(element: Element, { fontFamily }: CSSStyleDeclaration): boolean {
    const isConcerned =
      getters['ContextStore/isDevice'] ||
      getters['ContextStore/isOsx'] ||
      getters['ContextStore/isLinux'] ||
      getters['ContextStore/isSafari']
    const paragraph = isConcerned && liftedFonts.test(fontFamily) ? element.closest('[data-before]') : null
    return paragraph !== null && ContentDomUtils.isHeader(paragraph)
  }

  function measure(element: Element): BandPlace {
    // A word that is broken over two lines is marked on the first.
    const line = element.getClientRects()[0]
    if (!line || !getters['PublicationStore/getScrollElement']()) {
      return { ...place.value, top: 0, height: 0, direction: 'ltr' }
    }
    const style = getComputedStyle(element)
    const height = parseInt(style.fontSize, 10) || 0
    const frameHeight = frame.value?.getBoundingClientRect().height
    const y = draggedY.value ?? getters['PublicationStore/getElementYPos'](element)
    const top = getters['PublicationStore/getElementTopOffset'](y)
    // What the frame adds to its inner height stays the same.
    const outerHeight = frameHeight === undefined ? line.height : frameHeight - place.value.height + height
    return {
      top: isLifted(element, style)
        ? top - (height || line.height) / 4
        : top + (line.height - outerHeight) / 2,
      height,
      direction: element.closest('[dir]')?.getAttribute('dir') ?? 'ltr',
      word: line,
      band: shape.value?.getBoundingClientRect(),
      endsWithQuote: quoteAtEnd.test(element.textContent),
    }
  }

  function reposition(): void {
    if (word.value && !word.value.isConnected) word.value = findWord(locator.value)
    if (!isShown.value || !word.value) return
    const { direction } = place.value
    place.value = measure(word.value)
    // The band's own sides depend on the direction.
    if (place.value.direction !== direction)
      void nextTick(() => word.value && (place.value = measure(word.value)))
  }

  /** Making the element of a word changes the text, so it is done before the word's own frame. */
  function prepareNextWord(): void {
    const [bookId, paraId] = [
      getters['PlaybackStore/getCurrentBookId'],
      getters['PlaybackStore/getCurrentParaId'],
    ]
    if (!bookId || !paraId || !locator.value) return
    const words = getters['PublicationStore/getParagraphAlignment'](bookId, paraId)?.[1] ?? []
    findWord(words[words.indexOf(locator.value) + 1] ?? null)
  }

  function findAgain(): void {
    word.value = findWord(locator.value)
    reposition()
  }

  let preparation: ReturnType<typeof setTimeout> | undefined
  watch(
    locator,
    (current) => {
      if (current === null) return
      findAgain()
      clearTimeout(preparation)
      preparation = setTimeout(prepareNextWord)
    },
    { immediate: true },
  )
  watch(isShown, () => nextTick(reposition))
  watch([word, isShown], () => lightMarkedWord(isShown.value ? word.value : null))
  watch(
    () => getters['ManagePopupStore/isPopupOpened'](PopupNames.EXTRAS_POPUP),
    () => nextTick(reposition),
  )
  // The column makes room for other paragraphs first, which moves the text under the band.
  watch(getRenderedRange, () => nextTick(findAgain))

  // Pictures that arrive late and headers that grow move the text under the band. So does the room above the text,
  // which is no content.
  const boxes = ['content-box', 'border-box'] as const
  const columns = boxes.map((box) => ({ box, observer: new ResizeObserver(reposition) }))
  watch(frame, (shown) => {
    for (const { box, observer } of columns) {
      observer.disconnect()
      if (shown?.parentElement) observer.observe(shown.parentElement, { box })
    }
  })
  onMounted(() =>
    LayoutCoordinator.register({
      id: LAYOUT_ID,
      layout: ({ events }) => events.resizing && reposition(),
    }),
  )
  onBeforeUnmount(() => {
    clearTimeout(preparation)
    lightMarkedWord(null)
    for (const { observer } of columns) observer.disconnect()
    LayoutCoordinator.unregister(LAYOUT_ID)
  })

  return { place, word, isShown, reposition }
}
