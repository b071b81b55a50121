import { AppConstants } from '@/core/constants/AppConstants'
import { ReaderLayoutConstants } from '@/core/constants/reader/ReaderLayoutConstants'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore } from '@/core/readerStore'
import {
  type CompilationSelection,
  convertTextToHtml,
  countWordsInText,
} from '@/reader/publication/CompilationSelection'
import type { PublicationState } from '@/reader/publication/facade/PublicationState'
import { getPermanentAudioUrl } from '@/reader/publication/getPermanentAudioUrl'
import type { ParagraphAlignment } from '@/reader/publication/ParagraphAlignment'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { getAnnotationClasses } from '@/reader/text/getAnnotationClasses'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

interface SelectedRange {
  locator: InTextRangeLocator
  bookId: string
}

type Store = ActionStore<PublicationState>

const logger = getLogger('PublicationStore')

/**
 * Selectors of the elements that `getSelectedText` replaces with their content: the highlights and word spans of the
 * reader, and the links and initial letters of the book.
 */
const unwrappedSelectors = [
  AppConstants.SEARCH_REQ_DECORATOR_CLASS,
  AppConstants.SENTENCE_DECORATOR_CLASS,
  AppConstants.OPEN_ANCHOR_CLASS_NAME,
  ReaderLayoutConstants.SELECTIONS_CLASS,
  'intricate-word',
  'zv-first-letter',
  'yrn-first-letter',
  ...getAnnotationClasses(),
]
  .map((name) => `.${name}`)
  .concat('a', '[data-wi]', '[data-pg]', '[data-bookmark-id]', '[data-annotation-id]')

const getPlainText = (store: Store, locator: InTextRangeLocator): string =>
  store.getters['BookStore/getTextByRangeLocator'](locator).replace(/\s+/g, ' ').trim()

/** Actions for selected text. They use `BookStore` directly, because text can only be selected in books. */
export const selectionActions = {
  /** Creates the passage that is added to a compilation. The range must be in one paragraph. */
  async buildCompilationData(
    store: Store,
    { locator, bookId, selectedText }: SelectedRange & { selectedText: string },
  ): Promise<CompilationSelection> {
    const { getters } = store
    const paraId = locator.startLocator.prefixedParagraphId
    const hasWordTimes = getters['BookStore/isElementVoiced'](bookId, paraId)
    const alignment: CompilationSelection['alignment'] = hasWordTimes
      ? await store.dispatch('PublicationStore/getAlignmentFromLocator', { locator, bookId })
      : []
    const hasAudio = hasWordTimes && getters['BookStore/getMeta']()?.audio
    return {
      locator,
      audio: hasAudio ? await getPermanentAudioUrl(store, bookId, paraId) : '',
      type: 'Selection',
      content: convertTextToHtml(selectedText),
      wordsCount: countWordsInText(selectedText),
      language: getters['BookStore/getParaLanguage'](paraId),
      alignment,
      location: locator.serialize(),
      publication: getters['BookStore/getPublicationParaInfo'](paraId),
      blockId:
        ContentDomUtils.getBlockIdByLocator(locator.startLocator) ??
        getters['BookStore/getBlockIdByParaId'](paraId),
    }
  },

  /** Creates the passages that are added to a compilation: one for each paragraph, or null if there is no text. */
  async buildCompilationSelectionFromLocator(
    store: Store,
    { locator, bookId }: Partial<SelectedRange> & { bookId: string },
  ): Promise<CompilationSelection | CompilationSelection[] | null> {
    if (!locator) return null
    if (!locator.startLocator.equalsByBasis(locator.endLocator)) {
      return store.dispatch('PublicationStore/buildCompilationSelectionFromLocatorRange', { locator, bookId })
    }
    const selectedText = getPlainText(store, locator)
    if (!selectedText) return null
    return store.dispatch('PublicationStore/buildCompilationData', { locator, bookId, selectedText })
  },

  /** The part of `buildCompilationSelectionFromLocator` for a range over several paragraphs. */
  async buildCompilationSelectionFromLocatorRange(
    store: Store,
    { locator, bookId }: SelectedRange,
  ): Promise<CompilationSelection[]> {
    const selections: CompilationSelection[] = []
    for (const part of store.getters['BookStore/getTextSelectionForParaRange'](locator)) {
      const selectedText = getPlainText(store, part)
      if (!selectedText) continue
      selections.push(
        await store.dispatch('PublicationStore/buildCompilationData', {
          locator: part,
          bookId,
          selectedText,
        }),
      )
    }
    return selections
  },

  /** Returns the markup of the selected text, without highlights and links. */
  async getSelectedText(store: Store, locator: InTextRangeLocator): Promise<string> {
    return store.getters['BookStore/getParagraphHtmlByInTextRangeLocator'](locator, unwrappedSelectors)
  },

  /** Loads the word times of a range. Returns an empty list if that fails. */
  async getAlignmentFromLocator(
    store: Store,
    { locator, bookId }: SelectedRange,
  ): Promise<ParagraphAlignment | []> {
    try {
      const paraId = locator.startLocator.prefixedParagraphId
      await store.dispatch('PlaybackStore/preloadAlignment', { bookId, paraId })
    } catch (error) {
      logger.error(`Error while preloading alignment: ${error}`)
      return []
    }
    return store.getters['PublicationStore/getAlignmentPartFromLocator']({ locator, bookId })
  },
}
