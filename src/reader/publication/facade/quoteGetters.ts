import { getLogger } from '@/core/logging/Logger'
import type { ReadStore } from '@/core/readerStore'
import { createSelectedTextMeta, type SelectedTextMeta } from '@/reader/publication/createSelectedTextMeta'
import type { PublicationState } from '@/reader/publication/facade/PublicationState'
import { buildTextLink } from '@/reader/text/buildTextLink'
import { InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'
import { countStableLength } from '@/reader/text/stableOffsets'

const logger = getLogger('PublicationStore')

/**
 * Getters for selected text. Like `selectionActions`, they use `BookStore` directly, because text can only be selected
 * in books.
 */
export const quoteGetters = {
  /** Returns the range from the start of the given one to the end of its first paragraph. */
  getLocatorFromStartToParaEnd:
    (_state: PublicationState, store: ReadStore) =>
    ({ startLocator }: InTextRangeLocator, publicationId: string): InTextRangeLocator => {
      const { paragraphId, prefixedParagraphId } = startLocator
      const text = store.getters['BookStore/getParaTextByParaId'](publicationId, prefixedParagraphId)
      return new InTextRangeLocator(startLocator, new InTextLocator(paragraphId, countStableLength(text)))
    },
  /** Returns a text of the open book with its source and a link to it, or an empty object after an error. */
  getSelectedTextMetaBySelectionText:
    (_state: PublicationState, store: ReadStore) =>
    (
      locator: InTextRangeLocator,
      publicationId: string,
      text: string,
    ): SelectedTextMeta | Record<string, never> => {
      const { getters } = store
      try {
        const meta = getters['PublicationStore/getMeta'](publicationId)
        return createSelectedTextMeta({
          text,
          textLink: buildTextLink({
            clientUrl: getters['ContextStore/getClientReaderUrl'],
            identifier: getters['LibraryStore/getPublicationSlugById'](publicationId) || publicationId,
            userId: getters['UserStore/getPublicUserId'],
            brand: getters['ContextStore/brand'],
            locator,
          }),
          paragraphNumber: getters['BookStore/getParaNumByParaId'](
            publicationId,
            locator.startLocator.prefixedParagraphId,
          ),
          publicationAuthor: meta?.author,
          publicationTitle: meta?.name,
        })
      } catch (error) {
        logger.error(`getSelectedTextMeta failed with ${error}`)
        return {}
      }
    },
  /** Like `getSelectedTextMetaBySelectionText`, but takes the text from the store. */
  getSelectedTextMeta:
    (_state: PublicationState, store: ReadStore) =>
    (locator: InTextRangeLocator, publicationId: string): SelectedTextMeta | Record<string, never> => {
      const text = store.getters['TextCopyStore/getSelectedText']({ locator, bookId: publicationId })
      return store.getters['PublicationStore/getSelectedTextMetaBySelectionText'](
        locator,
        publicationId,
        text,
      )
    },
}
