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

const getNumber = (locator?: PublicationLocator): number | undefined =>
  locator instanceof ParagraphLocator ? locator._paragraphNumber : undefined

/** How far the reader is. The numbers change with the text on the screen, not with each spoken word. */
export function useToolbarData(
  { bookId, publicationType: type }: Publication,
  reportError: (error: unknown) => void,
) {
  const store = useAppStore()
  const { getters } = store
  const toolbarData = reactive({
    percentage: 0,
    position: 0,
    readToday: '0:00',
    remaining: '',
    chapterTitle: '',
  })
  let preparing: Promise<void> | undefined

  /** Some thousand paragraphs are gone through: the text and its word come first. */
  async function prepare(): Promise<void> {
    await whenBrowserIdle()
    await store.dispatch('ProgressStore/initExtraContentFields', { publicationId: bookId, type })
  }

  const getFields = () => getters['ProgressStore/getExtraContentFields']({ publicationId: bookId })

  function findMiddleParagraph(): number | undefined {
    const area = getters['ProgressStore/getReadingArea']
    if (!area) return undefined
    const last = getters['PublicationStore/getLastContentParagraph'](bookId)
    const end = getNumber(area.endLocator)
    if (last === `para_${end}`) return end
    return getters['PublicationStore/getMiddleParaIdNum'](area.startLocator, area.endLocator)
  }

  function showNumbers(paragraph?: number): void {
    const area = getters['ProgressStore/getReadingArea']
    const number = paragraph ?? findMiddleParagraph()
    const entry = getFields()?.[`para_${number}`]
    if (!area || !number || !entry) return
    const isAtEnd =
      !paragraph &&
      type === PublicationTypes.BOOK &&
      getters['BookStore/isParaOutEndContent'](`para_${getNumber(area.endLocator)}`)
    const readingTime = getters['PublicationStore/getMeta'](bookId)?.readingTime ?? 0
    const todayWords = getters['ProgressStore/getTodayReadWords']({ publicationId: bookId, type })
    toolbarData.position = isAtEnd ? 100 : entry.position
    toolbarData.percentage = Math.floor(toolbarData.position)
    toolbarData.remaining = formatHoursAndMinutes(readingTime * (1 - toolbarData.percentage / 100))
    toolbarData.readToday = formatHoursAndMinutes(estimateReadingTime(todayWords))
    if (!document.getElementById(`para_${number}`)) return
    const chapters = getters['PublicationStore/getBookInfoView']()?.toc ?? []
    toolbarData.chapterTitle = findChapterTitle(chapters, getNumber(area.startLocator) ?? 0, number)
  }

  async function fillToolbarData(isForced = false, paragraph?: number): Promise<void> {
    if (getters['PublicationStore/isCompactData'] || getters['CompilationsStore/isEditMode']) return
    try {
      if (isForced) preparing = undefined
      // Who signs in finds them gone.
      if (isForced || !getFields()) await (preparing ??= prepare())
      preparing = undefined
      showNumbers(paragraph)
    } catch (error) {
      preparing = undefined
      reportError(error)
    }
  }

  const visibleParagraphs = computed(() => {
    const area = getters['ProgressStore/getReadingArea']
    return area ? `${getNumber(area.startLocator)} ${getNumber(area.endLocator)}` : ''
  })
  watch(visibleParagraphs, () => fillToolbarData(), { immediate: true })
  watch(getFields, async (fields) => {
    const isSignIn = !fields && getters['ProgressStore/getReadingArea'] && getters['UserStore/isLoggedIn']
    if (!isSignIn) return
    await store.dispatch('ProgressStore/fillPublicationProgressById', { publicationId: bookId, type })
    await fillToolbarData()
  })
  watch(
    () => getters['ProgressStore/isMetaBlockInViewPort'],
    (isInView) => isInView && fillToolbarData(false, 1),
  )
  watch(
    () => getters['CompilationsStore/isEditMode'],
    (isEdited) => isEdited || fillToolbarData(true),
  )

  return { toolbarData, fillToolbarData }
}
