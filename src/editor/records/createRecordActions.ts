import { cloneDeep, isEqual, pickBy } from 'es-toolkit'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore } from '@/core/store'
import { createRequestTracker } from '@/core/utilities/createRequestTracker'
import type { RecordMutations, RecordState } from '@/editor/records/createRecordState'
import type { GenerationSubject, RecordSource, StoredRecord } from '@/editor/records/RecordSource'
import { LibraryStoreService, type BookSearchResult } from '@/library/loading/LibraryStoreService'
import { createPublicationRecord } from '@/library/records/createPublicationRecord'

/** The names in the log. They differ from the names of the modules for authors and genres. */
const loggerNames = { author: 'AuthorsStore', genre: 'GenresStore', book: 'ManageBooksStore' }

/** Returns the fields of `current` that differ from `before`. */
const getChangedFields = <T extends object>(before: T, current: T): Partial<T> =>
  pickBy(current, (value, field) => !isEqual(value, before[field as keyof T]))

/**
 * Creates the actions that load, generate and save records. The list page shows `rows`, and the edit page
 * `currentRecord`. No action rejects: if a request fails, an error message is shown. `getMutationKey` returns the full
 * key of a mutation of `createRecordState`.
 */
export function createRecordActions<Stored extends StoredRecord, Row extends { _id: string }>(
  source: RecordSource<Stored, Row>,
  getMutationKey: (mutation: string) => string,
) {
  type Store = ActionStore<RecordState<Stored, Row>>
  type Mutations = RecordMutations<Stored, Row>

  const { type, getId, getRecordOfRow, images } = source
  const logger = getLogger(loggerNames[type])
  const beginSearch = createRequestTracker()
  const beginLoad = createRequestTracker()

  /**
   * Commits a mutation of this module. Its key is only known at run time, so TypeScript checks the payload here and not
   * in `store.commit`.
   */
  const commit = <Name extends keyof Mutations>(
    store: Store,
    name: Name,
    payload: Parameters<Mutations[Name]>[1],
  ): void => store.commit(getMutationKey(name) as never, ...([payload] as never))

  /** Runs a request. If it fails, shows an error message and returns undefined. The caller then changes nothing. */
  async function tryRequest<T>(
    store: Store,
    errorText: string,
    request: () => Promise<T>,
  ): Promise<T | undefined> {
    try {
      return await request()
    } catch (error) {
      logger.warn(errorText, error)
      await store.dispatch('ManagePopupStore/openSystemExceptionToaster')
      return undefined
    }
  }

  const isCurrentRecord = (store: Store, id?: string): boolean =>
    Boolean(id) && getId(store.state.currentRecord) === id

  const findRecordInList = (store: Store, id: string): Partial<Stored> | undefined =>
    getRecordOfRow(store.state.rows.find((row) => row._id === id))

  /**
   * Returns the current record if it has this id, because it can contain unsaved changes. Otherwise searches the list.
   */
  const findRecord = (store: Store, id: string): Partial<Stored> | undefined =>
    isCurrentRecord(store, id) ? store.state.currentRecord : findRecordInList(store, id)

  /** Does nothing if the list does not contain the record. */
  function replaceRecordInList(store: Store, id: string, record?: Partial<Stored>): void {
    const index = store.state.rows.findIndex((row) => row._id === id)
    commit(store, 'replaceRecord', { index, [source.payloadField]: cloneDeep(record) })
  }

  /** Shows a changed record in the list and, if the edit page shows it, also there. */
  function showRecord(store: Store, id: string, record: Partial<Stored>): void {
    if (isCurrentRecord(store, id)) commit(store, 'setCurrentRecord', record)
    replaceRecordInList(store, id, record)
  }

  /** Saves a record. Returns false if that fails. Changes that the editor makes in the meantime are kept. */
  async function saveRecord(store: Store, record: Partial<Stored>): Promise<boolean> {
    const sent = cloneDeep(record)
    const id = getId(sent)
    // A record without ids was never loaded, and the server would not know which record to change.
    if (!sent._id || !id) return false
    const stored = await tryRequest(store, `Error while saving ${type}: `, () => source.save(sent))
    if (!stored) return false
    if (isCurrentRecord(store, id)) {
      const newerChanges = getChangedFields(sent, store.state.currentRecord)
      commit(store, 'setCurrentRecord', { ...stored, ...newerChanges })
    }
    replaceRecordInList(store, id, stored)
    return true
  }

  const getGenerationSubject = ({ state: { currentRecord } }: Store): GenerationSubject => ({
    id: getId(currentRecord) ?? '',
    name: currentRecord.name ?? '',
  })

  return {
    /**
     * Shows the found records in the list. The first page (0) replaces the list, and the others are appended. Returns
     * false if the request fails or a newer search has begun.
     */
    async searchRecords(store: Store, parameters: { page?: number }): Promise<boolean> {
      const isNewest = beginSearch()
      const found = await tryRequest(store, `Error while searching ${type}s: `, () =>
        source.search(parameters),
      )
      if (!found || !isNewest()) return false
      commit(store, 'setMatchCount', found.total)
      commit(store, parameters.page ? 'addRows' : 'setRows', found.rows)
      return true
    },

    createReport: (store: Store, filters: object): Promise<string | undefined> =>
      tryRequest(store, `Error while gathering ${type}s-list report: `, () => source.createReport(filters)),

    /**
     * Loads the record for the edit page. Until it arrives, the current record is empty. `request` can be the id
     * itself.
     */
    async loadRecord(store: Store, request: { id: string } | string): Promise<void> {
      const isNewest = beginLoad()
      commit(store, 'setCurrentRecord', {})
      const record = await tryRequest(store, `Error while getting ${type}: `, () =>
        source.load(typeof request === 'string' ? request : request.id),
      )
      if (record && isNewest()) commit(store, 'setCurrentRecord', record)
    },

    /**
     * Returns the current record as it is on the server, where another administrator can have changed it. Returns
     * undefined if the request fails or another record was opened in the meantime.
     */
    async fetchStoredRecord(store: Store): Promise<Partial<Stored> | undefined> {
      const id = getId(store.state.currentRecord) ?? ''
      const record = await tryRequest(store, `Error while getting ${type}: `, () => source.load(id))
      return isCurrentRecord(store, id) ? record : undefined
    },

    /**
     * Generates all texts of the current record or a record in the list, and saves them unless `shouldSaveData` is
     * false. If saving fails, the list shows the previous texts again. `name` is only used if the record has no name.
     */
    async generateAllFields(
      store: Store,
      { id, shouldSaveData = true, name = '' }: { id: string; shouldSaveData?: boolean; name?: string },
    ): Promise<void> {
      const recordBefore = findRecord(store, id)
      // A book in the list may not have a record yet. An author or genre always has one.
      if (!recordBefore && type !== 'book') return logger.warn(`Can’t find ${type} with id ${id}`)
      const generatedFields = await tryRequest(
        store,
        `Error while generating all ${type} fields by AI: `,
        () => source.generateAll({ id, name: recordBefore?.name ?? name }),
      )
      if (!generatedFields) return
      const listedRecord = findRecordInList(store, id)
      // The editor may have changed other fields while the texts were generated, so the record is read again.
      const record = { ...(findRecord(store, id) ?? recordBefore), ...generatedFields }
      showRecord(store, id, record)
      if (!shouldSaveData) return
      const saving = saveRecord(store, record).then((isSaved) => {
        if (!isSaved) replaceRecordInList(store, id, listedRecord)
      })
      if (source.waitsForSave) await saving
    },

    /** Generates a field of the current record, but does not save it. */
    async generateField(store: Store, field: string): Promise<void> {
      const subject = getGenerationSubject(store)
      const content = await tryRequest(store, `Error while generating ${type} field by AI: `, () =>
        source.generateField(subject, field),
      )
      if (content !== undefined && isCurrentRecord(store, subject.id))
        commit(store, 'setField', { field, content })
    },

    /** Generates a new answer to the question at `index`. If `index` is not a number, adds a question instead. */
    async generateQuestion(store: Store, index?: unknown): Promise<void> {
      const subject = getGenerationSubject(store)
      const faq = store.state.currentRecord.FAQ ?? []
      const content = await tryRequest(store, `Error while generating ${type} field by AI: `, () =>
        source.generateQuestion(subject, faq, typeof index === 'number' ? index : null),
      )
      if (content && isCurrentRecord(store, subject.id)) commit(store, 'setField', { field: 'FAQ', content })
    },

    /** Deletes the texts of a record in the list, also on the server. */
    async clearRecordInList(store: Store, { id }: { id: string }): Promise<void> {
      const record = findRecordInList(store, id)
      if (!record) return
      const cleared = await tryRequest(store, `Error while clear ${type}: `, () => source.clear(record))
      if (cleared) showRecord(store, id, cleared)
    },

    /** Deletes the texts of the current record, but does not save it. */
    async clearCurrentRecord(store: Store): Promise<void> {
      commit(store, 'clearCurrentRecord', undefined)
    },

    /** Saves the current record. Returns false if that fails. */
    saveCurrentRecord: (store: Store): Promise<boolean> => saveRecord(store, store.state.currentRecord),

    /** Loads the books of the current author or genre. Returns their number. */
    async searchBooks(store: Store, filters: object): Promise<BookSearchResult['booksCount'] | undefined> {
      const { name } = store.state.currentRecord
      const found = await tryRequest(store, `Search ${type}'s books failed with `, () =>
        LibraryStoreService.searchBooks(filters),
      )
      // Another record may have been opened while the books were loading.
      if (!found || store.state.currentRecord.name !== name) return undefined
      const books = Object.values(found.libraryData ?? {})
        .flat()
        .filter((book) => book.type === 'Book' || book.type === 'Collection')
        .flatMap((book) => createPublicationRecord(book) ?? [])
      commit(store, 'setBooks', books)
      return found.booksCount
    },

    async uploadImage(store: Store, file: File): Promise<void> {
      const { _id: id = '' } = store.state.currentRecord
      const image = await tryRequest(store, 'Error loading image ', async () => images?.upload(id, file))
      if (image && isCurrentRecord(store, id)) commit(store, 'setImage', image)
    },

    async removeImage(store: Store): Promise<void> {
      const { _id: id = '' } = store.state.currentRecord
      const response = await tryRequest(store, 'Error removing image ', async () => images?.remove(id))
      if (response && isCurrentRecord(store, id)) commit(store, 'setImage', '')
    },
  }
}
