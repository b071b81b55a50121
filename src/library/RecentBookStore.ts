import { compact, isEqual, maxBy, partition } from 'es-toolkit'
import { AppConstants } from '@/core/constants/AppConstants'
import type { AppMode } from '@/core/constants/application/AppModes'
import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { getLogger } from '@/core/logging/Logger'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import type { ActionStore, AppStore, DocumentArrival, ReadStore } from '@/core/store'
import { findDocument } from '@/data/documents/findDocument'
import {
  toRecentEntry,
  isRecentItemType,
  isSameRecentItem,
  parseRecentEntry,
  type RecentEntry,
  type RecentItemKey,
  type RecentItem,
  type RecentItemType,
} from '@/library/recent/RecentItem'
import { createRecentItemView, type RecentItemView } from '@/library/recent/RecentItemView'
import { recentRequests, type RecentDocument } from '@/library/recent/recentRequests'
import type { PublicationFields } from '@/library/records/PublicationFields'
import { requestForCurrentUser } from '@/session/requestForCurrentUser'

interface State {
  /** The recent publications of all types. Within each type, the one that was opened last comes first. */
  items: RecentItem[]
  /** The publication that was opened last. It is set before `items` contains it. */
  lastItem: RecentItem | null
}

type Store = ActionStore<State>

interface OpenedPublication {
  publicationId?: string
  /** Replaces `publicationId` for a study class. No caller uses it at present. */
  studyClassId?: string
  appMode: AppMode
}

const savedBooksSetting = { group: 'recentBookDumpData', key: 'recentItems' }

const logger = getLogger('RecentBookStore')

const isOfType =
  <Type extends RecentItemType>(type: Type) =>
  (item: RecentItem): item is RecentItem & { type: Type } =>
    item.type === type

const isBook = isOfType(PublicationTypes.BOOK)

/**
 * Saves the ids and reading times of the recent books on the device, so that the next start knows them immediately.
 * `recentBookCache` saves the other data.
 */
function saveRecentBooks({ items }: State): void {
  const books = items.filter(isBook)
  const entries = books.map((book) => ({ ...toRecentEntry(book), lastReadingTime: book.lastReadingTime }))
  UnifiedSettingService.setSetting(savedBooksSetting.group, savedBooksSetting.key, entries).catch((error) =>
    logger.error(error),
  )
}

const findRecord = (store: ReadStore, id: string): PublicationFields | null | undefined =>
  store.getters['LibraryStore/getPublicationBySlugWithFallbackById'](id)

function createView<Type extends RecentItemType>(
  store: ReadStore,
  item?: (RecentItem & { type: Type }) | null,
): RecentItemView<Type> | null {
  const record = item && findRecord(store, item.id)
  return record ? createRecentItemView(item, record) : null
}

const createViews = <Type extends RecentItemType>(
  { items }: State,
  store: ReadStore,
  type: Type,
): RecentItemView<Type>[] => items.filter(isOfType(type)).flatMap((item) => createView(store, item) ?? [])

function findItemKey(store: ReadStore, id = ''): RecentItemKey | undefined {
  const record = findRecord(store, id)
  if (record && isRecentItemType(record.type)) return { type: record.type, id: record.id }
  logger.warn(`The publication "${id}" cannot be added to the recent ones`)
  return undefined
}

/** Parses the newest entries. Leaves out those that are not valid. */
const parseEntries = (entries: RecentEntry[] = []): RecentItem[] =>
  compact(entries)
    .slice(0, AppConstants.RECENT_ITEMS_LIMIT)
    .flatMap((entry) => parseRecentEntry(entry) ?? [])

/**
 * Returns whether a loaded list of one type differs from the items of this type in the store. An empty list never
 * counts as changed, because the list is also empty if it could not be loaded.
 */
function isChangedList({ items }: State, list: RecentItem[]): boolean {
  const type = list[0]?.type
  return type !== undefined && !isEqual(list, items.filter(isOfType(type)))
}

/**
 * The publications of each type that the user has opened last: books, compilations and study classes. The store also
 * keeps the one that was opened last of all, the "last item", for example for the link in the toolbar.
 *
 * When the application starts, `fillRecentBooksFromDb` reads the books that are saved on the device. Then
 * `fillRecentItemStore` loads the current lists. When the user opens a publication, `updateRecentBookItems` makes it
 * the last item, and `addRecentItem` adds it to the lists as soon as its text has loaded.
 */
export const RecentBookStore = {
  state: (): State => ({ items: [], lastItem: null }),
  getters: {
    /**
     * If the last item is a book that is no longer in the catalogue, this returns the book that was opened before it.
     * For a missing compilation, it returns null, because the compilations may not have been loaded yet.
     */
    getLastRecentBookItem: ({ lastItem }: State, store: ReadStore): RecentItemView | null =>
      lastItem && !isBook(lastItem)
        ? createView(store, lastItem)
        : (createView(store, lastItem) ?? store.getters['RecentBookStore/getLastRecentBook']),
    getLastRecentBook: (_state: State, store: ReadStore): RecentItemView<'Book'> | null =>
      store.getters['RecentBookStore/getRecentBooks'][0] ?? null,
    getRecentBooks: (state: State, store: ReadStore): RecentItemView<'Book'>[] =>
      createViews(state, store, PublicationTypes.BOOK),
    getRecentBookIds: ({ items }: State): string[] => items.filter(isBook).map(({ id }) => id),
    /** Returns the recent study classes. */
    getStudyCourses: (state: State, store: ReadStore) => (): RecentItemView<'StudyClass'>[] =>
      createViews(state, store, PublicationTypes.STUDY_COURSE),
    getCompilations: (state: State, store: ReadStore) => (): RecentItemView<'Compilation'>[] =>
      createViews(state, store, PublicationTypes.COMPILATION),
  },
  mutations: {
    setLastRecentItem(state: State, item: RecentItem | null): void {
      state.lastItem = item
    },
    addRecentItem(state: State, added: RecentItem): void {
      const others = state.items.filter((item) => !isSameRecentItem(item, added))
      const [sameType, otherTypes] = partition(others, isOfType(added.type))
      state.items = [added, ...sameType.slice(0, AppConstants.RECENT_ITEMS_LIMIT - 1), ...otherTypes]
      saveRecentBooks(state)
    },
    removeRecentItem(state: State, removed: RecentItemKey): void {
      state.items = state.items.filter((item) => !isSameRecentItem(item, removed))
      saveRecentBooks(state)
    },
    /** Replaces the items of the types that `newItems` contains. Items of other types stay. */
    fillRecentItems(state: State, newItems: RecentItem[]): void {
      state.items = [...newItems, ...state.items.filter((item) => !newItems.some(isOfType(item.type)))]
      saveRecentBooks(state)
    },
    resetRecentBooks(state: State): void {
      state.items = []
      state.lastItem = null
      saveRecentBooks(state)
    },
  },
  actions: {
    /**
     * Reads the recent books that were saved on the device. It must not contain an `await`, because the start of the
     * application needs the books as soon as `dispatch` returns.
     */
    async fillRecentBooksFromDb(store: Store): Promise<void> {
      const entries = UnifiedSettingService.getSetting(savedBooksSetting.group, savedBooksSetting.key)
      const items = Array.isArray(entries) ? parseEntries(entries as RecentEntry[]) : []
      if (items.length) store.commit('RecentBookStore/fillRecentItems', items)
    },

    /** Saves that the user has opened a publication, then makes it the first of its type and the last item. */
    async addRecentItem(
      store: Store,
      { publicationId, studyClassId, appMode }: OpenedPublication,
    ): Promise<void> {
      // While the application is embedded in another website, it does not record what the user opens.
      if (store.getters['ContextStore/inIframe']) return
      const itemKey = findItemKey(store, publicationId ?? studyClassId)
      if (!itemKey) return
      const entry = await recentRequests.changeItem('update', itemKey, appMode)
      const item = { ...itemKey, lastReadingTime: entry?.lastOpenedAt ?? Date.now() }
      store.commit('RecentBookStore/setLastRecentItem', item)
      store.commit('RecentBookStore/addRecentItem', item)
    },

    /** Removes a publication from the saved list and from the store. The newest of the others becomes the last item. */
    async removeRecentItem(
      store: Store,
      { publicationId, studyClassId, appMode }: OpenedPublication,
    ): Promise<void> {
      const itemKey = findItemKey(store, publicationId ?? studyClassId)
      if (!itemKey) return
      await recentRequests.changeItem('remove', itemKey, appMode)
      store.commit('RecentBookStore/removeRecentItem', itemKey)
      const newest = maxBy(store.state.items, ({ lastReadingTime }) => lastReadingTime)
      store.commit('RecentBookStore/setLastRecentItem', newest ?? null)
    },

    /**
     * Updates the books and compilations from the user's document with the recent publications or, without one, loads
     * them. Replaces only lists that have changed. The study classes stay as they are. After a change, the newest book
     * or compilation becomes the last item.
     */
    async fillRecentItemStore(
      store: Store,
      { appMode, recentBooks }: { appMode: AppMode; recentBooks?: RecentDocument },
    ): Promise<void> {
      const source =
        recentBooks ?? (await requestForCurrentUser(store, () => recentRequests.fetchItems(appMode)))
      const lists = [parseEntries(source?.books), parseEntries(source?.compilations)]
      const changedLists = lists.filter((list) => isChangedList(store.state, list))
      if (!changedLists.length) return
      changedLists.forEach((items) => store.commit('RecentBookStore/fillRecentItems', items))
      // Each list starts with its newest item.
      const newest = maxBy(
        lists.flatMap(([first]) => first ?? []),
        ({ lastReadingTime }) => lastReadingTime,
      )
      store.commit('RecentBookStore/setLastRecentItem', newest ?? null)
    },

    /**
     * Makes a publication the last item as soon as the user opens it. `addRecentItem` adds it to the lists later, when
     * its text has loaded.
     */
    async updateRecentBookItems(store: Store, { bookId }: { bookId: string }): Promise<void> {
      const itemKey = findItemKey(store, bookId)
      if (!itemKey) return
      store.commit('RecentBookStore/setLastRecentItem', { ...itemKey, lastReadingTime: Date.now() })
    },
  },

  async onDocuments(store: AppStore, { documents, isInitial }: DocumentArrival): Promise<void> {
    const recentBooks = findDocument(documents, 'RecentBook')
    // After a later replication, other stores load their data again. This store need not, because the popup with the
    // recent publications loads them each time it opens.
    if (!recentBooks && !isInitial) return
    const appMode = store.getters['ContextStore/appModeGetter']
    await store.dispatch('RecentBookStore/fillRecentItemStore', { appMode, recentBooks })
  },
  onSignOut(store: AppStore): void {
    store.commit('RecentBookStore/resetRecentBooks')
  },
}

declare module '@/core/store' {
  interface StoreModules {
    RecentBookStore: typeof RecentBookStore
  }
}
