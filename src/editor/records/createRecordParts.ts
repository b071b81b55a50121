/*
 * Builds the state, getters, mutations and actions of a record store from a `source`, which makes
 * the requests and knows the shape of rows and records. Actions call the source through `attempt`,
 * and change the state only through `commit`, which turns a short mutation name into the full key.
 * The state holds a record in up to two places, as a row of `list` and as `current`, so an action
 * that changes a whole record may have to update both. Since the user can open another record
 * during a request, results for `current` are checked against its id, name or request tracker
 * before they are committed.
 */
import { cloneDeep, isEqual, pickBy } from 'es-toolkit'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore, ReadStore } from '@/core/store'
import { createRequestTracker } from '@/core/utilities/createRequestTracker'
import type { KeptRecord, RecordSource, SortingDirection } from '@/editor/records/RecordSource'
import { LibraryStoreService, type BookSearchResult } from '@/library/loading/LibraryStoreService'
import { createProfileImageUrl } from '@/library/profiles/createProfileImageUrl'
import { createPublicationRecord } from '@/library/records/createPublicationRecord'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

interface RecordState<Kept, Row> {
  /**
   * The total that the last accepted search reported, which can be larger than the length of
   * `list`.
   */
  amountByFilters: number
  list: Row[]
  sortingCategory: string
  sortingDirection: SortingDirection
  filterText: string
  filterData: { limit: number }
  /** Of the edit page; empty until it has arrived. */
  current: Partial<Kept>
  /** Those of the current author or genre. */
  books: PublicationRecord[]
}

const logNames = { author: 'AuthorsStore', genre: 'GenresStore', book: 'ManageBooksStore' }

/**
 * The store modules of authors, genres and books differ in their keys and in what they ask the server; this is
 * the rest. `keyOf` gives the full key of a mutation that has its short name here.
 */
export function createRecordParts<Kept extends KeptRecord, Row extends { _id: string }>(
  source: RecordSource<Kept, Row>,
  keyOf: (mutation: string) => string,
) {
  type State = RecordState<Kept, Row>
  type Store = ActionStore<State>

  const { kind, idOf, readRow, writeRow, pictures } = source
  const logger = getLogger(logNames[kind])
  const beginSearch = createRequestTracker()
  const beginLoad = createRequestTracker()

  // A function, so that each call gives new arrays and objects that no two stores share.
  const state = (): State => ({
    amountByFilters: 0,
    list: [],
    sortingCategory: 'name',
    sortingDirection: source.sortingDirection,
    filterText: '',
    filterData: { limit: 20 },
    current: {},
    books: [],
  })

  const getters = {
    amountByFilters: (held: State): number => held.amountByFilters,
    list: (held: State): Row[] => held.list,
    current: (held: State): Partial<Kept> => held.current,
    books: (held: State): PublicationRecord[] => held.books,
    // Returns a function because the image name is an argument of the caller and not part of the
    // state. Without `pictures` the URL is empty.
    imageUrl:
      (_held: State, store: ReadStore) =>
      (name?: string): string =>
        pictures
          ? createProfileImageUrl(store.getters['ContextStore/getServerUrl'], pictures.folder, name)
          : '',
    filterText: (held: State): string => held.filterText,
    filterData: (held: State): State['filterData'] => held.filterData,
    sortingCategory: (held: State): string => held.sortingCategory,
    sortingDirection: (held: State): SortingDirection => held.sortingDirection,
    // An empty category spreads to nothing, so the direction is left out too. With the initial
    // limit and category and the direction `desc`, the result is `{ limit: 20, sortingCategory:
    // 'name', sortingDirection: 'desc' }`; with the category `''` it is `{ limit: 20 }`.
    filtersWithSorting: ({ filterData, sortingCategory, sortingDirection }: State): object => ({
      ...filterData,
      ...(sortingCategory && { sortingCategory, sortingDirection }),
    }),
  }

  const mutations = {
    setAmountByFilters(held: State, amount: number): void {
      held.amountByFilters = amount
    },
    setList(held: State, rows?: Row[]): void {
      held.list = rows ?? []
    },
    addList(held: State, rows: Row[]): void {
      held.list = [...held.list, ...rows]
    },
    /** The record stands under the name of its kind; one that is not listed has the index -1. */
    putInList(held: State, change: { index: number; [kind: string]: unknown }): void {
      const record = change[source.field] as Partial<Kept> | undefined
      // No row has the position -1, so a record that is not listed leaves all rows as they are.
      held.list = held.list.map((row, at) => (at === change.index ? writeRow(row, record) : row))
    },
    setCurrent(held: State, record?: Partial<Kept> | null): void {
      held.current = record ?? {}
    },
    setField(held: State, { field, content }: { field: string; content: unknown }): void {
      // Changes the current object in place, unlike `setImage`. Code that needs the earlier values
      // must copy them first, as `save` does.
      Object.assign(held.current, { [field]: content })
    },
    clearCurrent(held: State): void {
      // The copy keeps later changes in place, such as those of `setField` or the FAQ mutations,
      // away from `source.cleared`, which is used again for the next record.
      held.current = { ...held.current, ...cloneDeep(source.cleared) }
    },
    setImage(held: State, image: string): void {
      held.current = { ...held.current, image }
    },
    setBooks(held: State, books: PublicationRecord[]): void {
      held.books = books
    },
    removeFAQQuestion({ current }: State, index: number): void {
      current.FAQ?.splice(index, 1)
    },
    moveFAQQuestion({ current }: State, { index, position }: { index: number; position: number }): void {
      // The inner `splice` runs first, so `position` counts in the list without the moved
      // question. With questions a, b, c, index 0 and position 2, removing a leaves b, c, and
      // inserting at 2 gives b, c, a.
      current.FAQ?.splice(position, 0, ...current.FAQ.splice(index, 1))
    },
    setFilterData(held: State, filterData: State['filterData']): void {
      held.filterData = filterData
    },
    setFilterText(held: State, text: string): void {
      held.filterText = text
    },
    setSortingCategory(held: State, category: string): void {
      held.sortingCategory = category
    },
    setSortingDirection(held: State, direction: SortingDirection): void {
      held.sortingDirection = direction
    },
  }

  const commit = <Name extends keyof typeof mutations>(
    store: Store,
    name: Name,
    payload: Parameters<(typeof mutations)[Name]>[1],
  ): void => store.commit(keyOf(name) as never, ...([payload] as never))

  /** Whoever waits in front of the screen hears of a failure; nothing that was typed is lost by one. */
  async function attempt<T>(store: Store, text: string, task: () => Promise<T>): Promise<T | undefined> {
    try {
      // The `await` is needed: without it, a rejected promise would leave the function before
      // `catch` could handle it.
      return await task()
    } catch (error) {
      logger.warn(text, error)
      await store.dispatch('ManagePopupStore/openSystemExceptionToaster')
      return undefined
    }
  }

  // The check for an empty id prevents a missing id from matching a current record that has none,
  // for example while a record is loading.
  const isCurrent = (store: Store, id?: string): boolean => Boolean(id) && idOf(store.state.current) === id

  const findRow = (store: Store, id?: string): Row | undefined =>
    store.state.list.find((row) => row._id === id)

  /** What an editor has before him goes before what the list holds. */
  function findRecord(store: Store, id: string): Partial<Kept> | undefined {
    if (isCurrent(store, id)) return store.state.current
    return readRow(findRow(store, id))
  }

  function showInList(store: Store, id: string, record?: Partial<Kept>): void {
    const index = store.state.list.findIndex(({ _id }) => _id === id)
    // Copied so that the row and `current` share no nested objects. Otherwise moving a question in
    // the FAQ on the edit page would also change the list before anything is saved.
    commit(store, 'putInList', { index, [source.field]: cloneDeep(record) })
  }

  /** The stored record comes back into the one that was sent, but not over what was typed since. */
  async function save(store: Store, record: Partial<Kept>): Promise<boolean> {
    // A snapshot, because `record` can be the current record itself, which the editor may go on
    // changing during the request. The comparison below needs the values as they were sent.
    const sent = cloneDeep(record)
    const id = idOf(sent)
    // The server would not know which record it is.
    if (!sent._id || !id) return false
    const stored = await attempt(store, `Error while saving ${kind}: `, () => source.persist(sent))
    if (!stored) return false
    if (isCurrent(store, id)) {
      const { current } = store.state
      // Fields that differ from the sent ones were changed during the request and win over the
      // stored ones. If the name was sent as "A" and is now "B", the edit page keeps "B", while
      // the list gets the name that the server returned.
      const typed = pickBy(current, (value, name) => !isEqual(value, sent[name as keyof Kept]))
      commit(store, 'setCurrent', { ...stored, ...typed })
    }
    showInList(store, id, stored)
    return true
  }

  const subjectOf = (record: Partial<Kept>) => ({ id: idOf(record) ?? '', name: record.name ?? '' })

  const actions = {
    /** Gives whether its rows are in the list: not after a failure, nor when a newer search has begun. */
    async search(store: Store, parameters: { page?: number }): Promise<boolean> {
      const isNewest = beginSearch()
      const found = await attempt(store, `Error while searching ${kind}s: `, () => source.search(parameters))
      // This check must come before both commits, or a slow older response would overwrite the
      // rows and the total of a newer search.
      if (!found || !isNewest()) return false
      commit(store, 'setAmountByFilters', found.total)
      // Page 0 or no page replaces the list; page 1 and later are appended.
      commit(store, parameters.page ? 'addList' : 'setList', found.rows)
      return true
    },

    createReport: (store: Store, filters: object): Promise<string | undefined> =>
      attempt(store, `Error while gathering ${kind}s-list report: `, () => source.createReport(filters)),

    async load(store: Store, asked: { id: string } | string): Promise<void> {
      const isNewest = beginLoad()
      // Emptying the record at once also makes late results for the previous record fail
      // `isCurrent`. If the load fails, it stays empty.
      commit(store, 'setCurrent', {})
      const record = await attempt(store, `Error while getting ${kind}: `, () =>
        source.load(typeof asked === 'string' ? asked : asked.id),
      )
      if (record && isNewest()) commit(store, 'setCurrent', record)
    },

    async generateAll(
      store: Store,
      { id, shouldSaveData = true, name = '' }: { id: string; shouldSaveData?: boolean; name?: string },
    ): Promise<void> {
      const base = findRecord(store, id)
      // Only a book can go on without a record, and then the `name` argument is used for the
      // request.
      if (!base && kind !== 'book') return logger.warn(`Can’t find ${kind} with id ${id}`)
      const generated = await attempt(store, `Error while generating all ${kind} fields by AI: `, () =>
        source.generateAll({ id, name: base?.name ?? name }),
      )
      if (!generated) return
      // Must be read before `showInList` below replaces the row, since these are the texts to go
      // back to if saving fails.
      const listed = readRow(findRow(store, id))
      // The record is looked up again to include edits made during the request. `base` serves if
      // it is no longer found, and the generated fields win over both.
      const record = { ...(findRecord(store, id) ?? base), ...generated }
      if (isCurrent(store, id)) commit(store, 'setCurrent', record)
      showInList(store, id, record)
      if (!shouldSaveData) return
      // Only the list goes back to the earlier texts; `current` keeps the generated ones. This
      // also happens when `save` returns false without a request because an id is missing.
      const saving = save(store, record).then((isStored) => {
        if (!isStored) showInList(store, id, listed)
      })
      // Otherwise the action ends while the request is still running, and the list may change back
      // later.
      if (source.waitsForSave) await saving
    },

    async generateField(store: Store, field: string): Promise<void> {
      const subject = subjectOf(store.state.current)
      const content = await attempt(store, `Error while generating ${kind} field by AI: `, () =>
        source.generateField(subject, field),
      )
      // Only undefined means failure here, so an empty text is still put into the field.
      if (content !== undefined && isCurrent(store, subject.id)) commit(store, 'setField', { field, content })
    },

    async generateQuestion(store: Store, index?: unknown): Promise<void> {
      const subject = subjectOf(store.state.current)
      const content = await attempt(store, `Error while generating ${kind} field by AI: `, () =>
        source.generateQuestion(
          subject,
          store.state.current.FAQ ?? [],
          typeof index === 'number' ? index : null,
        ),
      )
      if (content && isCurrent(store, subject.id)) commit(store, 'setField', { field: 'FAQ', content })
    },

    async clear(store: Store, { id }: { id: string }): Promise<void> {
      // Takes the record from the list and not from `current`, so unsaved changes are not sent.
      const record = readRow(findRow(store, id))
      if (!record) return
      const cleared = await attempt(store, `Error while clear ${kind}: `, () => source.clear(record))
      if (!cleared) return
      if (isCurrent(store, id)) commit(store, 'setCurrent', cleared)
      showInList(store, id, cleared)
    },

    async clearCurrent(store: Store): Promise<void> {
      commit(store, 'clearCurrent', undefined)
    },

    /** Gives whether the record is stored. */
    persist: (store: Store): Promise<boolean> => save(store, store.state.current),

    async searchBooks(store: Store, filters: object): Promise<BookSearchResult['booksCount'] | undefined> {
      const { name } = store.state.current
      const found = await attempt(store, `Search ${kind}'s books failed with `, () =>
        LibraryStoreService.searchBooks(filters),
      )
      // The books belong to the record that was open at the start, which is recognised by its
      // name. If it changed, `books` stays as it is.
      if (!found || store.state.current.name !== name) return undefined
      const books = Object.values(found.libraryData ?? {})
        .flat()
        .filter(({ type }) => type === 'Book' || type === 'Collection')
      // Books for which `createPublicationRecord` gives null or undefined are dropped, because
      // `flatMap` removes the empty array.
      commit(
        store,
        'setBooks',
        books.flatMap((book) => createPublicationRecord(book) ?? []),
      )
      // The count from the response, not the number of books left after filtering.
      return found.booksCount
    },

    async uploadImage(store: Store, file: File): Promise<void> {
      const { _id: id = '' } = store.state.current
      // Without `pictures` the task gives undefined, so no image is set and no error is shown.
      const image = await attempt(store, 'Error loading image ', async () => pictures?.upload(id, file))
      if (image && isCurrent(store, id)) commit(store, 'setImage', image)
    },

    async removeImage(store: Store): Promise<void> {
      const { _id: id = '' } = store.state.current
      const answer = await attempt(store, 'Error removing image ', async () => pictures?.remove(id))
      if (answer && isCurrent(store, id)) commit(store, 'setImage', '')
    },
  }

  return { state, getters, mutations, actions }
}
