import { cloneDeep } from 'es-toolkit'
import type { ReadStore } from '@/core/store'
import type { RecordSource, SortingDirection, StoredRecord } from '@/editor/records/RecordSource'
import { createProfileImageUrl } from '@/library/profiles/createProfileImageUrl'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

export interface RecordState<Stored, Row> {
  /** The number of records that match the filters. The list contains only those that are loaded. */
  matchCount: number
  rows: Row[]
  sortingCategory: string
  sortingDirection: SortingDirection
  /** The text in the search field of the list page. Searches receive it from the page. */
  filterText: string
  /** The parameters of every search. `limit` is the number of rows for each page. */
  filterData: { limit: number }
  /** The record that the edit page shows, with unsaved changes. Empty until it is loaded. */
  currentRecord: Partial<Stored>
  /** The books of the current author or genre. */
  books: PublicationRecord[]
}

export type RecordMutations<Stored extends StoredRecord, Row extends { _id: string }> = ReturnType<
  typeof createRecordState<Stored, Row>
>['mutations']

/** Creates the state, getters and mutations for the list of records and the record on the edit page. */
export function createRecordState<Stored extends StoredRecord, Row extends { _id: string }>(
  source: RecordSource<Stored, Row>,
) {
  type State = RecordState<Stored, Row>

  const createState = (): State => ({
    matchCount: 0,
    rows: [],
    sortingCategory: 'name',
    sortingDirection: source.sortingDirection,
    filterText: '',
    filterData: { limit: 20 },
    currentRecord: {},
    books: [],
  })

  const getters = {
    matchCount: (state: State): number => state.matchCount,
    rows: (state: State): Row[] => state.rows,
    currentRecord: (state: State): Partial<Stored> => state.currentRecord,
    books: (state: State): PublicationRecord[] => state.books,
    createImageUrl:
      (_state: State, store: ReadStore) =>
      (name?: string): string =>
        source.images
          ? createProfileImageUrl(store.getters['ContextStore/getServerUrl'], source.images.folder, name)
          : '',
    filterText: (state: State): string => state.filterText,
    filterData: (state: State): State['filterData'] => state.filterData,
    sortingCategory: (state: State): string => state.sortingCategory,
    sortingDirection: (state: State): SortingDirection => state.sortingDirection,
    filtersWithSorting: ({ filterData, sortingCategory, sortingDirection }: State): object => ({
      ...filterData,
      ...(sortingCategory && { sortingCategory, sortingDirection }),
    }),
  }

  const mutations = {
    setMatchCount(state: State, count: number): void {
      state.matchCount = count
    },
    setRows(state: State, rows?: Row[]): void {
      state.rows = rows ?? []
    },
    addRows(state: State, rows: Row[]): void {
      state.rows = [...state.rows, ...rows]
    },
    /** Replaces the record of a row. The new record is in the property `source.payloadField`. */
    replaceRecord(state: State, change: { index: number; [payloadField: string]: unknown }): void {
      const record = change[source.payloadField] as Partial<Stored> | undefined
      state.rows = state.rows.map((row, index) =>
        index === change.index ? source.replaceRecordOfRow(row, record) : row,
      )
    },
    setCurrentRecord(state: State, record?: Partial<Stored> | null): void {
      state.currentRecord = record ?? {}
    },
    setField(state: State, { field, content }: { field: string; content: unknown }): void {
      Object.assign(state.currentRecord, { [field]: content })
    },
    clearCurrentRecord(state: State): void {
      state.currentRecord = { ...state.currentRecord, ...cloneDeep(source.emptyFields) }
    },
    setImage(state: State, image: string): void {
      state.currentRecord = { ...state.currentRecord, image }
    },
    setBooks(state: State, books: PublicationRecord[]): void {
      state.books = books
    },
    removeFAQQuestion({ currentRecord }: State, index: number): void {
      currentRecord.FAQ?.splice(index, 1)
    },
    moveFAQQuestion({ currentRecord }: State, move: { index: number; position: number }): void {
      currentRecord.FAQ?.splice(move.position, 0, ...currentRecord.FAQ.splice(move.index, 1))
    },
    setFilterData(state: State, filterData: State['filterData']): void {
      state.filterData = filterData
    },
    setFilterText(state: State, text: string): void {
      state.filterText = text
    },
    setSortingCategory(state: State, category: string): void {
      state.sortingCategory = category
    },
    setSortingDirection(state: State, direction: SortingDirection): void {
      state.sortingDirection = direction
    },
  }

  return { state: createState, getters, mutations }
}
