import { isEqual } from 'es-toolkit'
import { createFieldAccessors } from '@/core/createFieldAccessors'
import type { ActionStore, ReadStore } from '@/core/readerStore'
import type { ServiceResponse } from '@/data/ServiceResponse'
import type { StoredMaterial } from '@/data/documents/UserDocuments'
import type { MaterialsRequest } from '@/data/MaterialsRequest'
import { RequestService } from '@/data/RequestService'
import { Annotation } from '@/materials/marks/Annotation'
import { StyleNamespaces } from '@/materials/marks/StyleNamespaces'
import { MaterialHighlighter } from '@/materials/marks/MaterialHighlighter'
import { createBlockFinder, getBlockId, updateBookmarkPosition } from '@/materials/records/blockFinder'
import { BookmarkMaterial, createBookmarkBuilder } from '@/materials/records/BookmarkMaterial'
import { MaterialsFactory } from '@/materials/records/MaterialsFactory'
import { MaterialsRequestService } from '@/materials/saving/MaterialsRequestService'
import { createMaterialsRequest } from '@/materials/saving/savedMaterials'
import { createLookup } from '@/reader/publication/createLookup'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

interface State {
  /** By book id and block id. The bookmarks of a block are in the order of the text. */
  bookmarks: Record<string, Record<string, BookmarkMaterial[]>>
  /** The bookmark that the user selected last, in a list or in the text. */
  bookmarkId: string
}

interface BookmarkOfBook {
  bookmark: BookmarkMaterial
  bookId: string
}

interface BookmarkRequest {
  bookmark: BookmarkMaterial
  reqParams: MaterialsRequest
}

const { read, write } = createFieldAccessors<State>()
const createState = (): State => ({ bookmarks: createLookup(), bookmarkId: '' })
const getStartOffset = ({ locator }: BookmarkMaterial): number => locator.startLocator.logicalCharOffset
const toRawMaterial = (bookmark: BookmarkMaterial): object => bookmark.createRawMaterial()

/**
 * The bookmarks of the open book. Each one is saved with a request of its own, which is not repeated after a failure.
 * So unlike an annotation, a bookmark is added or removed here only when the request has succeeded.
 */
export const BookmarkStore = {
  state: createState,
  getters: {
    getBookBookmarks:
      ({ bookmarks }: State) =>
      ({ bookId }: { bookId: string }): BookmarkMaterial[] =>
        Object.values(bookmarks[bookId] ?? {}).flat(),
    /** Looks for the block id first, and then for the paragraph id, because not every paragraph has a block id. */
    getBookmarksByBlockId:
      ({ bookmarks }: State, store: ReadStore) =>
      ({ bookId, blockId, paraId = '' }: { bookId: string; blockId?: string; paraId?: string }) => {
        const blocks = bookmarks[bookId]
        return blocks?.[blockId || getBlockId(store, paraId)] ?? blocks?.[paraId] ?? []
      },
    getBookmarkId: read('bookmarkId'),
  },
  mutations: {
    setBookmarks(
      { bookmarks }: State,
      {
        blockId,
        blockBookmarks,
        bookId,
      }: { blockId: string; blockBookmarks: BookmarkMaterial[]; bookId: string },
    ): void {
      const blocks = (bookmarks[bookId] ??= createLookup())
      blocks[blockId] = [...blockBookmarks]
    },
    addBookmark({ bookmarks }: State, { bookmark, bookId }: BookmarkOfBook): void {
      const blocks = (bookmarks[bookId] ??= createLookup())
      const list = (blocks[bookmark.blockId] ?? []).filter(({ id }) => id !== bookmark.id)
      blocks[bookmark.blockId] = list.toSpliced(
        Annotation.indexToAddAnnotation(list, bookmark, getStartOffset),
        0,
        bookmark,
      )
    },
    deleteBookmarkProcess({ bookmarks }: State, { bookmark, bookId }: BookmarkOfBook): void {
      const blocks = bookmarks[bookId]
      const list = blocks?.[bookmark.blockId]
      if (blocks && list) blocks[bookmark.blockId] = list.filter(({ id }) => id !== bookmark.id)
    },
    addHighlightToBookmark(
      { bookmarks }: State,
      payload: { bookId: string; blockId: string; bookmarkId: string; highlightedQuote: string },
    ): void {
      const { bookId, blockId, bookmarkId, highlightedQuote } = payload
      const list = bookmarks[bookId]?.[blockId]
      const index = list?.findIndex(({ id }) => id === bookmarkId) ?? -1
      const bookmark = list?.[index]
      if (bookmark) list.splice(index, 1, new BookmarkMaterial({ ...bookmark, highlightedQuote }))
    },
    setBookmarkId: write('bookmarkId'),
    clearStore(state: State): void {
      Object.assign(state, createState())
    },
  },
  actions: {
    /** Shows stored bookmarks. Replaces only the blocks that differ, so that nothing else is rendered again. */
    async initBookmarks(
      store: ActionStore<State>,
      { materials, bookId }: { materials: { bookmarks: StoredMaterial[] }; bookId: string },
    ): Promise<void> {
      const findBlock = createBlockFinder(store)
      const newBlocks = Annotation.initMaterialsByBlockId(materials.bookmarks, BookmarkMaterial, (bookmark) =>
        updateBookmarkPosition(bookmark, findBlock),
      )
      const oldBlocks = store.state.bookmarks[bookId] ?? {}
      for (const blockId of new Set([...Object.keys(oldBlocks), ...Object.keys(newBlocks)])) {
        const blockBookmarks = (newBlocks[blockId] ?? []).sort(
          (one, other) => getStartOffset(one) - getStartOffset(other),
        )
        if (isEqual(oldBlocks[blockId]?.map(toRawMaterial), blockBookmarks.map(toRawMaterial))) continue
        store.commit('BookmarkStore/setBookmarks', { blockId, blockBookmarks, bookId })
      }
    },
    /** Saves a new bookmark, and then adds it to the store. If saving fails, the response has `ok: false`. */
    async addBookmarkByLocator(
      store: ActionStore<State>,
      { locator }: { locator: InTextRangeLocator },
    ): Promise<ServiceResponse> {
      const reqParams = store.getters['MaterialsStore/getReqParams']
      const blockId = locator && getBlockId(store, locator.startLocator.prefixedParagraphId)
      if (!blockId) {
        throw new Error(`No blockId. Empty bookmark blockId: ${blockId}, or not locator: ${locator}`)
      }
      const { paraNum } = store.getters['BookStore/getParaMetaByLocator'](locator)
      const builder = createBookmarkBuilder().setBlockId(blockId).setLocator(locator)
      const bookmark = builder.setParaNum(paraNum).build()
      const request = { bookmark, reqParams }
      const response = await store.dispatch('BookmarkStore/processAddBookmarkRequest', request)
      if (response.ok) store.commit('BookmarkStore/addBookmark', { bookmark, bookId: reqParams.bookId })
      return response
    },
    /** Deletes a bookmark, and then removes it from the store. If that fails, the response has `ok: false`. */
    async deleteBookmark(
      store: ActionStore<State>,
      { bookmark, bookId }: BookmarkOfBook,
    ): Promise<ServiceResponse> {
      const request = { bookmark, reqParams: createMaterialsRequest(bookId) }
      const response = await store.dispatch('BookmarkStore/processDeleteBookmarkRequest', request)
      if (response.ok) store.commit('BookmarkStore/deleteBookmarkProcess', { bookmark, bookId })
      return response
    },
    /** Sends a new bookmark to be saved, but does not add it to the store. */
    async processAddBookmarkRequest(
      _store: ActionStore<State>,
      { bookmark, reqParams }: BookmarkRequest,
    ): Promise<ServiceResponse> {
      const materials = { bookmark: bookmark.createRawMaterial() }
      const data = MaterialsRequestService.queryBuilder(materials, reqParams)
      return RequestService.request('POST', 'BookmarksController', 'set', data)
    },
    /** Requests the deletion of a bookmark, but does not remove it from the store. */
    async processDeleteBookmarkRequest(
      _store: ActionStore<State>,
      { bookmark, reqParams }: BookmarkRequest,
    ): Promise<ServiceResponse> {
      const data = MaterialsRequestService.queryBuilder({ bookmarkId: bookmark.id }, reqParams)
      return RequestService.request('DELETE', 'BookmarksController', 'deleteBookmark', data)
    },
    async injectBookmarkStyles(
      _store: ActionStore<State>,
      { styleContainer }: { styleContainer: Element; bookId?: string },
    ): Promise<void> {
      const target = { styleContainer, NS: StyleNamespaces.BOOKMARKS }
      MaterialHighlighter.clearCategoryStyles(target)
      const styles = MaterialsFactory.getBookmarkCategoryStyles()
      MaterialHighlighter.injectCategoryStyles({ ...target, styles })
    },
    /** Adds the marked text to bookmarks, for lists that show it. Loads paragraphs if necessary. */
    async addHighlightToBookmarks(store: ActionStore<State>, { bookId }: { bookId: string }): Promise<void> {
      const bookmarks = store.getters['BookmarkStore/getBookBookmarks']({ bookId })
      for (const bookmark of bookmarks.filter(({ highlightedQuote }) => !highlightedQuote)) {
        const { id: bookmarkId, blockId } = bookmark
        const quote = await store.dispatch('MaterialsStore/getHighlightedQuote', {
          bookId,
          materialItem: bookmark,
        })
        const highlightedQuote = quote.text || ''
        const change = { bookId, blockId, bookmarkId, highlightedQuote }
        store.commit('BookmarkStore/addHighlightToBookmark', change)
      }
    },
    async setBookmarkId(store: ActionStore<State>, id: string): Promise<void> {
      store.commit('BookmarkStore/setBookmarkId', id)
    },
  },
}

declare module '@/core/store' {
  interface LateStoreModules {
    BookmarkStore: typeof BookmarkStore
  }
}
