import {
  createTextCopyContext,
  getCopyRepresentation,
  type SelectedRange,
  type TextBlock,
  type TextCopyContext,
} from '@/compilations/TextCopyContext'
import {
  ONLY_PARAMETERS,
  SHORTENING_TIMEOUT,
  tryToShorten,
} from '@/compilations/shortener/shortenWithTimeout'
import { createBlogQuotes } from '@/compilations/createBlogQuotes'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore, AppStore, ReadStore } from '@/core/readerStore'
import { buildPublicationLink } from '@/core/utilities/buildPublicationLink'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { createRequestTracker } from '@/core/utilities/createRequestTracker'
import { ClipboardUtils, type CopiedText } from '@/platform/ClipboardUtils'

interface State {
  /** The text to copy, prepared for the selection or book that was requested last. */
  currentTextCopyContext: TextCopyContext | null
}

/**
 * How to copy the text that `getShortenLink` has prepared. Callers also pass the selection (`locator` and `bookId`),
 * which has no effect here.
 */
interface CopyRequest extends Partial<SelectedRange> {
  /** The `ClipboardEvent` that receives the text. Without one, the text is copied directly to the clipboard. */
  event?: unknown
  /**
   * The promise of `getShortenLink`, if it is still running. Copying starts before the text is ready, because Safari
   * allows it only directly after a click.
   */
  prepared?: Promise<unknown>
}

const logger = getLogger('TextCopyStore')
const beginRequest = createRequestTracker()

/**
 * Stores the text to copy, then replaces its link with a short one, and returns that link. Does not wait long for the
 * short link, but also stores one that arrives later. In Safari, the link stays long, because old versions can only
 * copy immediately after the click.
 */
async function storeTextAndShortenLink(store: AppStore, context: TextCopyContext): Promise<string> {
  const isNewest = beginRequest()
  store.commit('TextCopyStore/setCurrentTextCopyContext', context)
  const { getters } = store
  if (getters['ContextStore/isSafari'] || !getters['ContextStore/isOnline']) return context.shareLink
  const shortening = tryToShorten(context.shareLink, ONLY_PARAMETERS).then((link) => {
    if (isNewest()) store.commit('TextCopyStore/setShareLink', link)
  })
  await Promise.race([shortening, PromiseUtils.wait(SHORTENING_TIMEOUT)])
  return getters['TextCopyStore/getSharedLink']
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
    /** Returns the prepared text without markup, or "" if there is none. */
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
    /**
     * Prepares the selected text, with its source and a link to it. Returns the link, or an empty string if there is no
     * text.
     */
    async getShortenLink(store: ActionStore<State>, { locator, bookId }: SelectedRange): Promise<string> {
      const source = store.getters['PublicationStore/getSelectedTextMeta'](locator, bookId)
      if (!store.getters['PublicationStore/getMeta'](bookId) || !source.text) {
        // Otherwise `copySelectedText` would copy the previous selection.
        store.commit('TextCopyStore/setCurrentTextCopyContext', null)
        return ''
      }
      const context = createTextCopyContext({
        quote: source.text,
        shareLink: source.textLink,
        author: source.publicationAuthor,
        paraNum: source.paragraphNumber,
        bookName: source.publicationTitle,
      })
      return storeTextAndShortenLink(store, context)
    },
    /** Returns the link of a book, and prepares it for copying. */
    async getShortBookLink(store: ActionStore<State>, { bookId }: { bookId: string }): Promise<string> {
      const { getters } = store
      const shareLink = buildPublicationLink({
        clientUrl: getters['ContextStore/getClientReaderUrl'],
        identifier: getters['LibraryStore/getPublicationSlugById'](bookId) || bookId,
        userId: getters['UserStore/getPublicUserId'],
        brand: getters['ContextStore/brand'],
      })
      return storeTextAndShortenLink(store, createTextCopyContext({ shareLink }))
    },
    /** Copies the text that `getShortenLink` has prepared. Returns whether it has succeeded. */
    async copySelectedText(
      { state }: ActionStore<State>,
      { event, prepared }: CopyRequest,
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
