import { getLogger } from '@/core/logging/Logger'
import type { AppStore, ReadStore } from '@/core/readerStore'
import { deserialize, InTextRangeLocator } from '@/reader/text/LocatorModel'
import { getWordsCount } from '@/reader/tracking/getWordsCount'
import { createProgressRange, type ProgressRange } from '@/reader/tracking/ProgressRange'

interface TrackedBook {
  publicationId: string
  type: string
}

const logger = getLogger('AudioTracker')

/** Parses the locator of a spoken word. */
export function parseWord(text: string | null | undefined): InTextRangeLocator | undefined {
  const locator = text ? deserialize(text) : undefined
  return locator instanceof InTextRangeLocator ? locator : undefined
}

/** Returns the locators of the words. The first item of the alignment contains their times. */
const getNarratedWords = ({ getters }: ReadStore, bookId: string, paraId: string): string[] =>
  getters['PublicationStore/getParagraphAlignment'](bookId, paraId)?.[1] ?? []

export const findLastNarratedWord = (
  store: ReadStore,
  bookId: string,
  paraId: string,
): InTextRangeLocator | undefined => parseWord(getNarratedWords(store, bookId, paraId).at(-1))

/** Unlike `getWordsCount`, this also works for a paragraph that is not rendered. */
const countWords = ({ getters }: ReadStore, paraId: string): number =>
  getters['BookStore/getPublicationParaMeta'](paraId)?.words || getWordsCount(document.getElementById(paraId))

/** Adds the words of a paragraph that was heard to its end to the user's progress. */
export function addHeardParagraph(store: AppStore, book: TrackedBook, newRange: ProgressRange): void {
  const { startLocator, endLocator } = newRange.range
  const { prefixedParagraphId: paraId } = startLocator
  if (store.getters['ProgressStore/isReadParagraph'](book.type, book.publicationId, paraId)) return
  const wordsCount = countWords(store, paraId)
  if (!wordsCount) {
    logger.warn(`Try to save reading range without words count bookId: ${book.publicationId}`)
    return
  }
  const tracker = { position: endLocator }
  void store.dispatch('ProgressStore/updateUserActivityTracker', { ...book, tracker, newRange, wordsCount })
  void store.dispatch('ProgressStore/applyParaHighlightIfNeed', { paraId, isRead: true })
}

/**
 * Adds the paragraphs that were narrated in the background to the user's progress. `from` and `to` are the words that
 * were spoken at the beginning and at the end of this time. The last paragraph is left out, because it is still
 * playing.
 */
export function addParagraphsHeardInBackground(
  store: AppStore,
  book: TrackedBook,
  from: string | null,
  to: string | null,
): void {
  const first = parseWord(from)?.startLocator._paragraphNumber ?? -1
  const last = parseWord(to)?.endLocator._paragraphNumber ?? -1
  if (first < 0 || last <= first) return
  let hasAdded = false
  for (let number = first; number < last; number += 1) {
    const paraId = `para_${number}`
    const firstWord = parseWord(getNarratedWords(store, book.publicationId, paraId)[0])
    const lastWord = findLastNarratedWord(store, book.publicationId, paraId)
    const wordsCount = countWords(store, paraId)
    const isRead = store.getters['ProgressStore/isReadParagraph'](book.type, book.publicationId, paraId)
    if (!firstWord || !lastWord || !wordsCount || isRead) continue
    hasAdded = true
    // The action with the same name would save the progress after each paragraph.
    store.commit('ProgressStore/updateUserActivityTracker', {
      ...book,
      tracker: { position: lastWord.endLocator },
      newRange: createProgressRange(firstWord.startLocator, lastWord.endLocator, 'audio'),
      wordsCount,
    })
  }
  if (hasAdded) void store.dispatch('ProgressStore/saveUserActivity', book)
}
