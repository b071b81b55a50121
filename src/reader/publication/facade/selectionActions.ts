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

/** What the reader itself puts around the book's text. */
const decorations = [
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

const readSelectedText = (store: Store, locator: InTextRangeLocator): string =>
  store.getters['BookStore/getTextByRangeLocator'](locator).replace(/\s+/g, ' ').trim()

/** Compilations are always cut from books, so the book store is asked directly. */
export const selectionActions = {
  async buildCompilationData(
    store: Store,
    { locator, bookId, selectedText }: SelectedRange & { selectedText: string },
  ): Promise<CompilationSelection> {
    const { getters } = store
    const paraId = locator.startLocator.prefixedParagraphId
    const isVoiced = getters['BookStore/isElementVoiced'](bookId, paraId)
    const alignment: CompilationSelection['alignment'] = isVoiced
      ? await store.dispatch('PublicationStore/getAlignmentFromLocator', { locator, bookId })
      : []
    const isNarrated = isVoiced && getters['BookStore/getMeta']()?.audio
    return {
      locator,
      audio: isNarrated ? await getPermanentAudioUrl(store, bookId, paraId) : '',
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

  async buildCompilationSelectionFromLocator(
    store: Store,
    { locator, bookId }: Partial<SelectedRange> & { bookId: string },
  ): Promise<CompilationSelection | CompilationSelection[] | null> {
    if (!locator) return null
    if (!locator.startLocator.equalsByBasis(locator.endLocator)) {
      return store.dispatch('PublicationStore/buildCompilationSelectionFromLocatorRange', { locator, bookId })
    }
    const selectedText = readSelectedText(store, locator)
    if (!selectedText) return null
    return store.dispatch('PublicationStore/buildCompilationData', { locator, bookId, selectedText })
  },

  async buildCompilationSelectionFromLocatorRange(
    store: Store,
    { locator, bookId }: SelectedRange,
  ): Promise<CompilationSelection[]> {
    const selections: CompilationSelection[] = []
    for (const part of store.getters['BookStore/getTextSelectionForParaRange'](locator)) {
      const selectedText = readSelectedText(store, part)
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

  async getSelectedText(store: Store, locator: InTextRangeLocator): Promise<string> {
    return store.getters['BookStore/getParagraphHtmlByInTextRangeLocator'](locator, decorations)
  },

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
