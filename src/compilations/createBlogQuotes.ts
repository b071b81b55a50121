import { buildBlogQuoteMarkup } from '@/compilations/buildBlogQuoteMarkup'
import { ONLY_PARAMETERS, shortenWithTimeout } from '@/compilations/shortener/shortenWithTimeout'
import type { SelectedRange, TextBlock } from '@/compilations/TextCopyContext'
import type { AppStore } from '@/core/readerStore'
import { Utils } from '@/core/utilities/Utils'
import { getPermanentAudioUrl } from '@/reader/publication/getPermanentAudioUrl'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'

/** Creates the quote of one paragraph. */
async function createBlogQuote(
  store: AppStore,
  { text, locator }: TextBlock,
  bookId: string,
): Promise<string> {
  const { getters } = store
  const meta = getters['PublicationStore/getMeta'](bookId)
  const source = getters['PublicationStore/getSelectedTextMetaBySelectionText'](locator, bookId, text)
  if (!meta || !source.textLink) throw new Error(`The title or link of ${bookId} is missing`)
  const paraId = locator.startLocator.prefixedParagraphId
  const isNarrated = getters['PublicationStore/isElementVoiced'](bookId, paraId)
  const [times = [], locators = []] = isNarrated
    ? getters['PublicationStore/getAlignmentPartFromLocator']({ locator, bookId })
    : []
  const [link, html, audio] = await Promise.all([
    shortenWithTimeout(source.textLink, ONLY_PARAMETERS),
    store.dispatch('PublicationStore/getSelectedText', locator),
    isNarrated ? getPermanentAudioUrl(store, bookId, paraId) : '',
  ])
  return buildBlogQuoteMarkup({
    direction: Utils.getDirection(meta.language),
    language: meta.language ?? '',
    slug: getters['LibraryStore/getPublicationSlugById'](bookId) || bookId,
    locators: locators.join(),
    audioOffsets: times.map(([start, end]) => `${start}-${end},`).join(''),
    audio,
    isNarrated,
    paraNumber: source.paragraphNumber,
    html,
    link,
    title: source.publicationTitle,
    author: source.publicationAuthor,
  })
}

/** Creates a quote for each selected paragraph, as markup that the user can insert in a blog. */
export async function createBlogQuotes(store: AppStore, selection: SelectedRange): Promise<string> {
  const { bookId, locator } = selection
  const isParagraphNarrated = store.getters['PublicationStore/isElementVoiced']
  const narratedIds = ContentDomUtils.getParagraphIdsInRange(locator).filter((id) =>
    isParagraphNarrated(bookId, id),
  )
  const [firstNarratedId] = narratedIds
  if (firstNarratedId) {
    // The quotes contain the word times, which the store only has for paragraphs that were played or preloaded.
    // `preloadCount` is the number of narrated paragraphs to load, starting with `paraId`.
    const preload = { bookId, paraId: firstNarratedId, preloadCount: narratedIds.length }
    await store.dispatch('PlaybackStore/preloadAlignment', preload)
  }
  const blocks = store.getters['TextCopyStore/getSelectedTextBlock'](selection)
  if (blocks.length === 0) throw new Error('No words are selected')
  const quotes = await Promise.all(blocks.map((block) => createBlogQuote(store, block, bookId)))
  return quotes.join('\n')
}
