import {
  createTextCopyContext,
  getCopyRepresentation,
  type TextCopyContext,
} from '@/compilations/TextCopyContext'
import {
  SHORTENING_TIMEOUT,
  tryToShorten,
  shortenWithTimeout,
} from '@/compilations/shortener/shortenWithTimeout'
import { buildBlogQuoteMarkup } from '@/compilations/buildBlogQuoteMarkup'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore, AppStore, ReadStore } from '@/core/readerStore'
import { buildPublicationLink } from '@/core/utilities/buildPublicationLink'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { createRequestTracker } from '@/core/utilities/createRequestTracker'
import { Utils } from '@/core/utilities/Utils'
import { ClipboardUtils, type CopiedText } from '@/platform/ClipboardUtils'
import { getPermanentAudioUrl } from '@/reader/publication/getPermanentAudioUrl'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

interface State {
  /** The text to copy, prepared for the selection or book that was requested last. */
  currentTextCopyContext: TextCopyContext | null
}

interface SelectedRange {
  locator: InTextRangeLocator
  bookId: string
}

/** The selected text of one paragraph. */
interface TextBlock {
  text: string
  locator: InTextRangeLocator
}

/** For the link shortener: the path of the link stays as it is, and only its parameters are shortened. */
const ONLY_PARAMETERS = true

const logger = getLogger('TextCopyStore')
const beginRequest = createRequestTracker()

/**
 * Stores the text to copy, then replaces its link with a short one. Does not wait long for the short link, but also
 * uses one that arrives later. Offline and in Safari, the link stays long.
 */
async function storeTextAndShortenLink(store: AppStore, context: TextCopyContext): Promise<void> {
  const isNewest = beginRequest()
  store.commit('TextCopyStore/setCurrentTextCopyContext', context)
  const { getters } = store
  if (getters['ContextStore/isSafari'] || !getters['ContextStore/isOnline']) return
  const shortening = tryToShorten(context.shareLink, ONLY_PARAMETERS).then((link) => {
    if (isNewest()) store.commit('TextCopyStore/setShareLink', link)
  })
  await Promise.race([shortening, PromiseUtils.wait(SHORTENING_TIMEOUT)])
}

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

async function createBlogQuotes(store: AppStore, selection: SelectedRange): Promise<string> {
  const { bookId, locator } = selection
  const isNarrated = store.getters['PublicationStore/isElementVoiced']
  const narratedIds = ContentDomUtils.getParagraphIdsInRange(locator).filter((id) => isNarrated(bookId, id))
  if (narratedIds[0]) {
    const preload = { bookId, paraId: narratedIds[0], preloadCount: narratedIds.length }
    await store.dispatch('PlaybackStore/preloadAlignment', preload)
  }
  const blocks = store.getters['TextCopyStore/getSelectedTextBlock'](selection)
  if (blocks.length === 0) throw new Error('No words are selected')
  const quotes = await Promise.all(blocks.map((block) => createBlogQuote(store, block, bookId)))
  return quotes.join('\n')
}

/**
 * Copies selected text with its source and a link to it. `getShortenLink` or `getShortBookLink` prepares the text. Then
 * `copySelectedText` copies it, or the sharing popup shows it.
 */
export const TextCopyStore = {
  state: (): State => ({ currentTextCopyContext: null }),
  getters: {
    /** Returns the selected text of each paragraph. Uses the store, because not all paragraphs are rendered. */
    getSelectedTextBlock:
      (_state: State, store: ReadStore) =>
      ({ locator }: SelectedRange): TextBlock[] =>
        store.getters['BookStore/getTextSelectionForParaRange'](locator)
          .map((part) => ({ text: store.getters['BookStore/getTextByRangeLocator'](part), locator: part }))
          .filter(({ text }) => text.trim()),
    getSelectedText:
      (_state: State, store: ReadStore) =>
      (selection: SelectedRange): string =>
        store.getters['TextCopyStore/getSelectedTextBlock'](selection)
          .map(({ text }) => text)
          .join('\n\n'),
    getSharedLink: ({ currentTextCopyContext }: State): string => currentTextCopyContext?.shareLink ?? '',
    getCopyPresentation: ({ currentTextCopyContext }: State): string =>
      currentTextCopyContext ? getCopyRepresentation(currentTextCopyContext).text : '',
  },
  mutations: {
    setCurrentTextCopyContext(state: State, context: TextCopyContext | null): void {
      state.currentTextCopyContext = context
    },
    setQuote({ currentTextCopyContext }: State, quote: string): void {
      if (currentTextCopyContext) currentTextCopyContext.quote = quote
    },
    setShareLink({ currentTextCopyContext }: State, shareLink: string): void {
      if (currentTextCopyContext) currentTextCopyContext.shareLink = shareLink
    },
  },
  actions: {
    /** Despite its name, returns nothing: prepares the selected text, with its source and link. */
    async getShortenLink(store: ActionStore<State>, { locator, bookId }: SelectedRange): Promise<void> {
      const source = store.getters['PublicationStore/getSelectedTextMeta'](locator, bookId)
      if (!store.getters['PublicationStore/getMeta'](bookId) || !source.text) {
        // Otherwise `copySelectedText` would copy the previous selection.
        store.commit('TextCopyStore/setCurrentTextCopyContext', null)
        return
      }
      const context = createTextCopyContext({
        quote: source.text,
        shareLink: source.textLink,
        author: source.publicationAuthor,
        paraNum: source.paragraphNumber,
        bookName: source.publicationTitle,
      })
      await storeTextAndShortenLink(store, context)
    },
    /** Prepares only the link of a book. The getter `getSharedLink` then returns it. */
    async getShortBookLink(store: ActionStore<State>, { bookId }: { bookId: string }): Promise<void> {
      const { getters } = store
      const shareLink = buildPublicationLink({
        clientUrl: getters['ContextStore/getClientReaderUrl'],
        identifier: getters['LibraryStore/getPublicationSlugById'](bookId) || bookId,
        userId: getters['UserStore/getPublicUserId'],
        brand: getters['ContextStore/brand'],
      })
      await storeTextAndShortenLink(store, createTextCopyContext({ shareLink }))
    },
    /**
     * Copies the text that `getShortenLink` has prepared: into the `ClipboardEvent` if there is one, else directly to
     * the clipboard. With the promise `prepared`, copying starts before the text is ready. Returns whether it has
     * succeeded.
     */
    async copySelectedText(
      { state }: ActionStore<State>,
      { event, prepared }: Partial<SelectedRange> & { event?: unknown; prepared?: Promise<void> },
    ): Promise<boolean> {
      const getCopiedText = (): CopiedText => {
        if (!state.currentTextCopyContext) throw new Error('No text was prepared')
        return getCopyRepresentation(state.currentTextCopyContext)
      }
      try {
        const copied = prepared ? prepared.then(getCopiedText) : getCopiedText()
        return await ClipboardUtils.copyToClipboardWithHtml(event, copied)
      } catch (error) {
        logger.error(`Error while copying: ${error}`)
        return false
      }
    },
    /** Copies the selected paragraphs as markup for a blog. Returns whether it has succeeded. */
    async copyBlogQuote(store: ActionStore<State>, selection: SelectedRange): Promise<boolean> {
      try {
        return await ClipboardUtils.copyToClipboard(createBlogQuotes(store, selection))
      } catch (error) {
        logger.error(`Error while copying to blog: ${error instanceof Error ? error.stack : error}`)
        return false
      }
    },
  },
}

declare module '@/core/store' {
  interface LateStoreModules {
    TextCopyStore: typeof TextCopyStore
  }
}
