import { computed, reactive, watch } from 'vue'
import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { useAppStore } from '@/core/readerStore'
import { whenBrowserIdle } from '@/core/utilities/whenBrowserIdle'
import { estimateReadingTime } from '@/core/utilities/readingTime'
import { findChapterTitle } from '@/reader/publication/findChapter'
import { ParagraphLocator, type PublicationLocator } from '@/reader/text/LocatorModel'
import { formatHoursAndMinutes } from '@/reader/view/toolbar/formatHoursAndMinutes'

interface Publication {
  bookId: string
  publicationType: string
}

const getParagraphNumber = (locator?: PublicationLocator): number | undefined =>
  locator instanceof ParagraphLocator ? locator._paragraphNumber : undefined

/**
 * Provides the data that the progress toolbar shows: the user's progress in the book, their reading time today and the
 * title of the chapter. They change with the visible paragraphs, not with each spoken word.
 */
export function useToolbarData(
  { bookId, publicationType: type }: Publication,
  reportError: (error: unknown) => void,
) {
  const store = useAppStore()
  const { getters } = store
  const toolbarData = reactive({
    /** The position in per cent, rounded down. */
    percentage: 0,
    /** The exact position in per cent, for the slider. */
    position: 0,
    readToday: '0:00',
    remaining: '',
    chapterTitle: '',
  })
  /** Set while the fields of the paragraphs are being calculated. */
  let fieldsCalculation: Promise<void> | undefined

  /** Returns the fields of all paragraphs, such as their positions in per cent of the book. */
  const getParagraphFields = () => getters['ProgressStore/getExtraContentFields']({ publicationId: bookId })

  /** In a long book, this takes a while, so it waits until the browser is idle. */
  async function calculateParagraphFields(): Promise<void> {
    await whenBrowserIdle()
    await store.dispatch('ProgressStore/initExtraContentFields', { publicationId: bookId, type })
  }

  /** Returns the number of the paragraph in the middle of the screen, or of the last one at the end of the text. */
  function findCurrentParagraph(): number | undefined {
    const area = getters['ProgressStore/getReadingArea']
    if (!area) return undefined
    const lastVisible = getParagraphNumber(area.endLocator)
    const isEndVisible = getters['PublicationStore/getLastContentParagraph'](bookId) === `para_${lastVisible}`
    if (isEndVisible) return lastVisible
    return getters['PublicationStore/getMiddleParaIdNum'](area.startLocator, area.endLocator)
  }

  /** Returns whether the last words of the book are visible. */
  const isEndOfBookVisible = (lastVisible: PublicationLocator): boolean =>
    type === PublicationTypes.BOOK &&
    getters['BookStore/isParaOutEndContent'](`para_${getParagraphNumber(lastVisible)}`)

  /** Shows the progress at a paragraph. Without a number, shows it at the current paragraph. */
  function showProgress(requestedNumber?: number): void {
    const area = getters['ProgressStore/getReadingArea']
    const number = requestedNumber ?? findCurrentParagraph()
    const entry = getParagraphFields()?.[`para_${number}`]
    if (!area || !number || !entry) return
    const isAtEnd = requestedNumber === undefined && isEndOfBookVisible(area.endLocator)
    const readingTime = getters['PublicationStore/getMeta'](bookId)?.readingTime ?? 0
    const todayWords = getters['ProgressStore/getTodayReadWords']({ publicationId: bookId, type })
    toolbarData.position = isAtEnd ? 100 : entry.position
    toolbarData.percentage = Math.floor(toolbarData.position)
    toolbarData.remaining = formatHoursAndMinutes(readingTime * (1 - toolbarData.percentage / 100))
    toolbarData.readToday = formatHoursAndMinutes(estimateReadingTime(todayWords))

    const isRendered = document.getElementById(`para_${number}`) !== null
    if (!isRendered) return
    const chapters = getters['PublicationStore/getBookInfoView']()?.toc ?? []
    toolbarData.chapterTitle = findChapterTitle(chapters, getParagraphNumber(area.startLocator) ?? 0, number)
  }

  /**
   * Updates the data for the paragraph with this number: by default, the current one. If paragraphs were added, moved
   * or removed, `isForced` must be true, so that their fields are calculated again.
   */
  async function fillToolbarData(isForced = false, paragraph?: number): Promise<void> {
    // The list of paragraphs is incomplete, so their positions in the book would be wrong.
    if (getters['PublicationStore/isCompactData']) return
    // While a compilation is edited, the toolbar is hidden. `updateAfterEditing` updates it afterwards.
    if (getters['CompilationsStore/isEditMode']) return
    try {
      // The fields are also missing after a sign-in, which resets `ProgressStore`.
      if (isForced || !getParagraphFields()) {
        if (isForced || !fieldsCalculation) fieldsCalculation = calculateParagraphFields()
        await fieldsCalculation
      }
      fieldsCalculation = undefined
      showProgress(paragraph)
    } catch (error) {
      fieldsCalculation = undefined
      reportError(error)
    }
  }

  const showProgressAtStart = (): Promise<void> => fillToolbarData(false, 1)
  const updateAfterEditing = (): Promise<void> => fillToolbarData(true)

  const visibleParagraphs = computed(() => {
    const area = getters['ProgressStore/getReadingArea']
    return area ? `${getParagraphNumber(area.startLocator)} ${getParagraphNumber(area.endLocator)}` : ''
  })
  watch(visibleParagraphs, () => fillToolbarData(), { immediate: true })
  watch(getParagraphFields, async (fields) => {
    const hasJustSignedIn =
      !fields && getters['ProgressStore/getReadingArea'] && getters['UserStore/isLoggedIn']
    if (!hasJustSignedIn) return
    await store.dispatch('ProgressStore/fillPublicationProgressById', { publicationId: bookId, type })
    await fillToolbarData()
  })
  watch(
    () => getters['ProgressStore/isMetaBlockInViewPort'],
    (isHeaderVisible) => {
      if (isHeaderVisible) void showProgressAtStart()
    },
  )
  watch(
    () => getters['CompilationsStore/isEditMode'],
    (isEditMode) => {
      if (!isEditMode) void updateAfterEditing()
    },
  )

  return { toolbarData, fillToolbarData, showProgressAtStart }
}
