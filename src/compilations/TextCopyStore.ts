import {
  createTextCopyContext,
  getCopyRepresentation,
  type TextCopyContext,
} from '@/compilations/TextCopyContext'
import { LONGEST_WAIT, shorten, shortenInTime } from '@/compilations/shortener/shortenInTime'
import { writeBlogQuote } from '@/compilations/writeBlogQuote'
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
  /** Of the selection or book asked for last. */
  currentTextCopyContext: TextCopyContext | null
}

interface SelectedRange {
  locator: InTextRangeLocator
  bookId: string
}

/** The selected part of one paragraph. */
interface TextBlock {
  text: string
  locator: InTextRangeLocator
}

const logger = getLogger('TextCopyStore')
const beginRequest = createRequestTracker()

/** A short link that comes later than the wait still serves those who show it. */
async function setContext(store: AppStore, context: TextCopyContext): Promise<void> {
  const isNewest = beginRequest()
  store.commit('TextCopyStore/setCurrentTextCopyContext', context)
  const { getters } = store
  if (getters['ContextStore/isSafari'] || !getters['ContextStore/isOnline']) return
  const shortened = shorten(context.shareLink, true).then((link) => {
    if (isNewest()) store.commit('TextCopyStore/setShareLink', link)
  })
  await Promise.race([shortened, PromiseUtils.wait(LONGEST_WAIT)])
}

async function createBlogQuote(
  store: AppStore,
  { text, locator }: TextBlock,
  bookId: string,
): Promise<string> {
  const { getters } = store
  const meta = getters['PublicationStore/getMeta'](bookId)
  const source = getters['PublicationStore/getSelectedTextMetaBySelectionText'](locator, bookId, text)
  if (!meta || !source.textLink) throw new Error(`Nothing is known of ${bookId}`)
  const paraId = locator.startLocator.prefixedParagraphId
  const isVoiced = getters['PublicationStore/isElementVoiced'](bookId, paraId)
  const [times = [], locators = []] = isVoiced
    ? getters['PublicationStore/getAlignmentPartFromLocator']({ locator, bookId })
    : []
  const [link, html, audio] = await Promise.all([
    shortenInTime(source.textLink, true),
    store.dispatch('PublicationStore/getSelectedText', locator),
    isVoiced ? getPermanentAudioUrl(store, bookId, paraId) : '',
  ])
  return writeBlogQuote({
    direction: Utils.getDirection(meta.language),
    language: meta.language ?? '',
    slug: getters['LibraryStore/getPublicationSlugById'](bookId) || bookId,
    locators: locators.join(),
    audioOffsets: times.map(([start, end]) => `${start}-${end},`).join(''),
    audio,
    isVoiced,
    paraNumber: source.paragraphNumber,
    html,
    link,
    title: source.publicationTitle,
    author: source.publicationAuthor,
  })
}

async function createBlogQuotes(store: AppStore, selection: SelectedRange): Promise<string> {
  const { bookId, locator } = selection
  const isVoiced = store.getters['PublicationStore/isElementVoiced']
  const voiced = ContentDomUtils.getParagraphIdsInRange(locator).filter((id) => isVoiced(bookId, id))
  if (voiced[0]) {
    const preload = { bookId, paraId: voiced[0], preloadCount: voiced.length }
    await store.dispatch('PlaybackStore/preloadAlignment', preload)
  }
  const blocks = store.getters['TextCopyStore/getSelectedTextBlock'](selection)
  if (blocks.length === 0) throw new Error('No words are selected')
  const quotes = await Promise.all(blocks.map((block) => createBlogQuote(store, block, bookId)))
  return quotes.join('\n')
}

/** What a reader pastes elsewhere: a quote with its source and a link back. */
export const TextCopyStore = {
  state: (): State => ({ currentTextCopyContext: null }),
  getters: {
    /** Read from the loaded paragraphs: not all of a long selection is drawn. */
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
    /** Prepares the copy of a selection. */
    async getShortenLink(store: ActionStore<State>, { locator, bookId }: SelectedRange): Promise<void> {
      const source = store.getters['PublicationStore/getSelectedTextMeta'](locator, bookId)
      if (!store.getters['PublicationStore/getMeta'](bookId) || !source.text) {
        // Otherwise the words selected before would be copied in their place.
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
      await setContext(store, context)
    },
    /** Prepares the link of a whole book. */
    async getShortBookLink(store: ActionStore<State>, { bookId }: { bookId: string }): Promise<void> {
      const { getters } = store
      const shareLink = buildPublicationLink({
        clientUrl: getters['ContextStore/getClientReaderUrl'],
        identifier: getters['LibraryStore/getPublicationSlugById'](bookId) || bookId,
        userId: getters['UserStore/getPublicUserId'],
        brand: getters['ContextStore/brand'],
      })
      await setContext(store, createTextCopyContext({ shareLink }))
    },
    /**
     * Whether what was prepared is on the clipboard; a `ClipboardEvent` takes it, without one it is written. That may
     * begin while it is being `prepared`.
     */
    async copySelectedText(
      { state }: ActionStore<State>,
      { event, prepared }: Partial<SelectedRange> & { event?: unknown; prepared?: Promise<void> },
    ): Promise<boolean> {
      const represent = (): CopiedText => {
        if (!state.currentTextCopyContext) throw new Error('Nothing was prepared')
        return getCopyRepresentation(state.currentTextCopyContext)
      }
      try {
        const copied = prepared ? prepared.then(represent) : represent()
        return await ClipboardUtils.copyToClipboardWithHtml(event, copied)
      } catch (error) {
        logger.error(`Error while copying: ${error}`)
        return false
      }
    },
    /** Whether the quote is on the clipboard, with all its paragraphs. */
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
