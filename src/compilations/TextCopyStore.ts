import type { ActionStore, ReadStore } from '@/core/store'
import { createTextCopyContext, type TextCopyContext } from '@/compilations/TextCopyContext'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

interface State {
  /** Of the selection or book asked for last. */
  currentTextCopyContext: TextCopyContext | null
}

interface SelectedRange {
  locator: InTextRangeLocator
  bookId: string
}

interface TextBlock {
  text: string
  locator: InTextRangeLocator
}

/** What a reader pastes elsewhere: a quote with its source and a link back. */
export const TextCopyStore = {
  state: (): State => ({ currentTextCopyContext: null }),
  getters: {
    getSelectedTextBlock:
      (_state: State, store: ReadStore) =>
      ({ locator }: SelectedRange): TextBlock[] => [
        { text: store.getters['BookStore/getTextByRangeLocator'](locator), locator },
      ],
    getSelectedText:
      (_state: State, store: ReadStore) =>
      ({ locator }: SelectedRange): string =>
        store.getters['BookStore/getTextByRangeLocator'](locator),
    getSharedLink: ({ currentTextCopyContext }: State): string => currentTextCopyContext?.shareLink ?? '',
    getCopyPresentation: ({ currentTextCopyContext }: State): string => currentTextCopyContext?.quote ?? '',
  },
  mutations: {
    setCurrentTextCopyContext(state: State, context: TextCopyContext): void {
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
    async getShortenLink(store: ActionStore<State>, _selection: SelectedRange): Promise<void> {
      store.commit('TextCopyStore/setCurrentTextCopyContext', createTextCopyContext())
    },
    /** Prepares the link of a whole book. */
    async getShortBookLink(store: ActionStore<State>, _book: { bookId: string }): Promise<void> {
      store.commit('TextCopyStore/setCurrentTextCopyContext', createTextCopyContext())
    },
    /** Whether what was prepared is on the clipboard; a `ClipboardEvent` takes it, without one it is written. */
    async copySelectedText(
      _store: ActionStore<State>,
      _copy: Partial<SelectedRange> & { event?: unknown },
    ): Promise<boolean> {
      return false
    },
    /** Whether the quote is on the clipboard. */
    async copyBlogQuote(_store: ActionStore<State>, _selection: SelectedRange): Promise<boolean> {
      return false
    },
  },
}

declare module '@/core/store' {
  interface StoreModules {
    TextCopyStore: typeof TextCopyStore
  }
}
