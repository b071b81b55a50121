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
  isSameItem,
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
  /** Of all types, the newest of each type first. */
  items: RecentItem[]
  lastItem: RecentItem | null
}

type Store = ActionStore<State>

interface OpenedPublication {
  publicationId?: string
  studyClassId?: string
  appMode: AppMode
}

const dump = { group: 'recentBookDumpData', key: 'recentItems' }

const logger = getLogger('RecentBookStore')

const isOfType =
  <Type extends RecentItemType>(type: Type) =>
  (item: RecentItem): item is RecentItem & { type: Type } =>
    item.type === type

const isBook = isOfType(PublicationTypes.BOOK)

/** For the next start without the server. */
function keepBooks({ items }: State): void {
  const books = items.filter(isBook)
  const entries = books.map((book) => ({ ...toRecentEntry(book), lastReadingTime: book.lastReadingTime }))
  UnifiedSettingService.setSetting(dump.group, dump.key, entries).catch((error) => logger.error(error))
}

const findRecord = (store: ReadStore, id: string): PublicationFields | null | undefined =>
  store.getters['LibraryStore/getPublicationBySlugWithFallbackById'](id)

function show<Type extends RecentItemType>(
  store: ReadStore,
  item?: (RecentItem & { type: Type }) | null,
): RecentItemView<Type> | null {
  const record = item && findRecord(store, item.id)
  return record ? createRecentItemView(item, record) : null
}

const showAll = <Type extends RecentItemType>(
  { items }: State,
  store: ReadStore,
  type: Type,
): RecentItemView<Type>[] => items.filter(isOfType(type)).flatMap((item) => show(store, item) ?? [])

function identify(store: ReadStore, id = ''): RecentItemKey | undefined {
  const record = findRecord(store, id)
  if (record && isRecentItemType(record.type)) return { type: record.type, id: record.id }
  logger.warn(`The publication "${id}" is not kept among the recent ones`)
  return undefined
}

const readEntries = (entries: RecentEntry[] = []): RecentItem[] =>
  compact(entries)
    .slice(0, AppConstants.RECENT_ITEMS_LIMIT)
    .flatMap((entry) => parseRecentEntry(entry) ?? [])

/** What the user opened last: a few publications of each type. */
export const RecentBookStore = {
  state: (): State => ({ items: [], lastItem: null }),
  getters: {
    /** A book that was withdrawn gives way to the one before it; compilations are only not there yet. */
    getLastRecentBookItem: ({ lastItem }: State, store: ReadStore): RecentItemView | null =>
      lastItem && !isBook(lastItem)
        ? show(store, lastItem)
        : (show(store, lastItem) ?? store.getters['RecentBookStore/getLastRecentBook']),
    getLastRecentBook: (_state: State, store: ReadStore): RecentItemView<'Book'> | null =>
      store.getters['RecentBookStore/getRecentBooks'][0] ?? null,
    getRecentBooks: (state: State, store: ReadStore): RecentItemView<'Book'>[] =>
      showAll(state, store, PublicationTypes.BOOK),
    getRecentBookIds: ({ items }: State): string[] => items.filter(isBook).map(({ id }) => id),
    getStudyCourses: (state: State, store: ReadStore) => (): RecentItemView<'StudyClass'>[] =>
      showAll(state, store, PublicationTypes.STUDY_COURSE),
    getCompilations: (state: State, store: ReadStore) => (): RecentItemView<'Compilation'>[] =>
      showAll(state, store, PublicationTypes.COMPILATION),
  },
  mutations: {
    setLastRecentItem(state: State, item: RecentItem | null): void {
      state.lastItem = item
    },
    addRecentItem(state: State, added: RecentItem): void {
      const others = state.items.filter((item) => !isSameItem(item, added))
      const [ofType, ofOtherTypes] = partition(others, isOfType(added.type))
      state.items = [added, ...ofType.slice(0, AppConstants.RECENT_ITEMS_LIMIT - 1), ...ofOtherTypes]
      keepBooks(state)
    },
    removeRecentItem(state: State, removed: RecentItemKey): void {
      state.items = state.items.filter((item) => !isSameItem(item, removed))
      keepBooks(state)
    },
    /** Replaces the items of each type that is among the given ones. */
    fillRecentItems(state: State, filled: RecentItem[]): void {
      state.items = [...filled, ...state.items.filter((item) => !filled.some(isOfType(item.type)))]
      keepBooks(state)
    },
    resetRecentBooks(state: State): void {
      state.items = []
      state.lastItem = null
      keepBooks(state)
    },
  },
  actions: {
    /** Done when `dispatch` returns: the start goes on without waiting for it. */
    async fillRecentBooksFromDb(store: Store): Promise<void> {
      const entries = UnifiedSettingService.getSetting(dump.group, dump.key)
      const items = Array.isArray(entries) ? readEntries(entries as RecentEntry[]) : []
      if (items.length) store.commit('RecentBookStore/fillRecentItems', items)
    },

    async addRecentItem(
      store: Store,
      { publicationId, studyClassId, appMode }: OpenedPublication,
    ): Promise<void> {
      if (store.getters['ContextStore/inIframe']) return
      const identity = identify(store, publicationId ?? studyClassId)
      if (!identity) return
      const entry = await recentRequests.changeItem('update', identity, appMode)
      const item = { ...identity, lastReadingTime: entry?.lastOpenedAt ?? Date.now() }
      store.commit('RecentBookStore/setLastRecentItem', item)
      store.commit('RecentBookStore/addRecentItem', item)
    },

    async removeRecentItem(
      store: Store,
      { publicationId, studyClassId, appMode }: OpenedPublication,
    ): Promise<void> {
      const identity = identify(store, publicationId ?? studyClassId)
      if (!identity) return
      await recentRequests.changeItem('remove', identity, appMode)
      store.commit('RecentBookStore/removeRecentItem', identity)
      const newest = maxBy(store.state.items, ({ lastReadingTime }) => lastReadingTime)
      store.commit('RecentBookStore/setLastRecentItem', newest ?? null)
    },

    /** From the given document, else from the device or the server. Lists that are the same stay untouched. */
    async fillRecentItemStore(
      store: Store,
      { appMode, recentBooks }: { appMode: AppMode; recentBooks?: RecentDocument },
    ): Promise<void> {
      const source =
        recentBooks ?? (await requestForCurrentUser(store, () => recentRequests.fetchItems(appMode)))
      const lists = [readEntries(source?.books), readEntries(source?.compilations)]
      const changed = lists.filter(
        ([first, ...others]) =>
          first && !isEqual([first, ...others], store.state.items.filter(isOfType(first.type))),
      )
      if (!changed.length) return
      changed.forEach((items) => store.commit('RecentBookStore/fillRecentItems', items))
      const newest = maxBy(
        lists.flatMap(([first]) => first ?? []),
        ({ lastReadingTime }) => lastReadingTime,
      )
      store.commit('RecentBookStore/setLastRecentItem', newest ?? null)
    },

    /** What is being read is the last item, also before anybody was told. */
    async updateRecentBookItems(store: Store, { bookId }: { bookId: string }): Promise<void> {
      const identity = identify(store, bookId)
      if (!identity) return
      store.commit('RecentBookStore/setLastRecentItem', { ...identity, lastReadingTime: Date.now() })
    },
  },

  async onDocuments(store: AppStore, { documents, isInitial }: DocumentArrival): Promise<void> {
    const recentBooks = findDocument(documents, 'RecentBook')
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
