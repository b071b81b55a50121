import { AssetSources, type AssetSource } from '@/core/constants/files/AssetSources'
import { indexPublications } from '@/library/catalogue/indexPublications'
import type { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import { getSearchStrategy, type SearchingUser } from '@/library/catalogue/searching/searchStrategies'
import { sortPublication, sortPublicationEnum } from '@/library/catalogue/sortPublication'
import { CollectionRecord } from '@/library/records/CollectionRecord'
import { CompilationRecord } from '@/library/records/CompilationRecord'
import { createPublicationRecord } from '@/library/records/createPublicationRecord'
import type { PublicationsData, RawPublication } from '@/library/records/PublicationFields'
import { PublicationRecord } from '@/library/records/PublicationRecord'
import {
  isCataloguedType,
  PublicationTableNames,
  type CataloguedType,
} from '@/library/records/PublicationTableNames'
import { sumReadingTime } from '@/library/records/sumReadingTime'

type PublicationsList = Record<string, PublicationRecord[]>

/** The name of the list with the records that have no language. */
const COMMON_LIST = 'common'

/** If one of these fields changes, the lists may have to be sorted and indexed again. */
const indexedFields = ['id', 'slug', 'audio', 'weight', 'author', 'name', 'items'] as const

/** The lists have no prototype. Otherwise, a language code "constructor" from the server would find a function. */
const createLists = (): PublicationsList => Object.create(null) as PublicationsList

/** Returns whether the entry is stored in the same table as this type. Books and collections share a table. */
export const belongsToTable = (entry: RawPublication | null, tableType: CataloguedType): boolean =>
  isCataloguedType(entry?.type) && PublicationTableNames[entry.type] === PublicationTableNames[tableType]

const toRecord = (publication: RawPublication): PublicationRecord | undefined =>
  publication instanceof PublicationRecord ? publication : createPublicationRecord(publication)

/**
 * Returns the newer record of a compilation, with the download status of the existing one. Only the existing record
 * knows which files are on the device. The rest of it can be outdated, because the user can change the compilation on
 * other devices.
 */
const copyDownloadStatus = (existing: CompilationRecord, newer: PublicationRecord): PublicationRecord => {
  const { assetsSource, isContentDownloaded, isAudioDownloaded } = existing
  return newer.with({ assetsSource, isContentDownloaded, isAudioDownloaded })
}

/** The entries for one catalogue that the device or the server has returned. */
export interface SourceEntries {
  source: AssetSource
  data: PublicationsData
}

/**
 * A catalogue: the records of one table, sorted by weight within each language. They can be found by id or slug, and so
 * can the books in collections. `assembleCatalogues` creates the catalogues, and `LibraryStore` keeps them.
 */
export class PublicationLibrary implements Iterable<PublicationRecord> {
  publicationsList = createLists()
  /** The collections that the last call of `addRecords` has updated to a newer version. */
  updatedPublications: PublicationRecord[] = []
  /** True if `sortRecords` has work to do: records may be in the wrong place, or cannot be found by their slug yet. */
  needsSorting = false
  private indexes = indexPublications({})

  /**
   * `loadedEntries` are the entries from which `assembleCatalogues` has built this catalogue. If the next load returns
   * the same entries, the catalogue is kept. Methods that add or remove other records must call `forgetLoadedEntries`,
   * because the catalogue then no longer matches these entries. `replacePublication` must not, because `addRecords`
   * uses it to build the catalogue.
   */
  constructor(public loadedEntries: readonly SourceEntries[] = []) {}

  get size(): number {
    return Object.values(this.publicationsList).reduce((sum, list) => sum + list.length, 0)
  }

  *[Symbol.iterator](): Iterator<PublicationRecord> {
    for (const list of Object.values(this.publicationsList)) yield* list
  }

  /** Creates a copy with its own lists and the same records. */
  copy(): PublicationLibrary {
    const copy: PublicationLibrary = Object.assign(new PublicationLibrary(), this)
    copy.publicationsList = createLists()
    for (const [lang, list] of Object.entries(this.publicationsList)) copy.publicationsList[lang] = [...list]
    copy.indexes = { ...this.indexes, positions: new Map(this.indexes.positions) }
    return copy
  }

  /**
   * Adds the records whose ids are new. `updateRecord` determines what changes in the existing records. With
   * `skipSort`, the new records can be found immediately, but are sorted only by the next call of `sortRecords`.
   */
  addRecords(
    data: PublicationsData,
    type: CataloguedType,
    source: AssetSource,
    { skipSort = false } = {},
  ): this {
    const addedIds = new Set<string>()
    this.updatedPublications = []
    for (const [lang, entries] of Object.entries(data)) {
      for (const entry of entries) {
        const record = belongsToTable(entry, type) ? toRecord(entry) : undefined
        if (!record || addedIds.has(record.id)) continue
        const existing = this.getById(record.id)
        if (existing) {
          this.updateRecord(existing, record, source)
        } else {
          addedIds.add(record.id)
          // A record in a catalogue must not be changed, only replaced. This one is not in the catalogue yet.
          if (record instanceof CollectionRecord) record.readingTime = sumReadingTime(record.items)
          this.getOrCreateList(lang).push(record)
        }
      }
    }
    if (addedIds.size) this.needsSorting = true
    if (skipSort) this.indexes = indexPublications(this.publicationsList)
    else this.sortRecords()
    return this
  }

  /** Adds the records of the other catalogue at the end, in its order. */
  mergeWith(other: PublicationLibrary): void {
    this.forgetLoadedEntries()
    for (const [lang, list] of Object.entries(other.publicationsList)) {
      for (const record of list) this.getOrCreateList(lang).push(record)
    }
    this.needsSorting = true
    this.indexes = indexPublications(this.publicationsList)
  }

  /** Adds a record at the end. It is found by its slug only after `sortRecords`. */
  addPublication(publication: RawPublication): PublicationRecord | undefined {
    const record = createPublicationRecord(publication)
    if (!record) return undefined
    this.forgetLoadedEntries()
    const lang = record.language ?? COMMON_LIST
    const list = this.getOrCreateList(lang)
    list.push(record)
    this.indexes.positions.set(record.id, { lang, index: list.length - 1 })
    this.needsSorting = true
    return record
  }

  /**
   * Removes all records except those with these ids. If one is the id of a book in a collection, the collection stays.
   */
  resetToDefault(ids: readonly string[]): void {
    this.forgetLoadedEntries()
    const recordsToKeep = new Set(ids.map((id) => this.findRecordOrCollection(id)))
    this.publicationsList = createLists()
    for (const record of recordsToKeep) {
      if (record) this.getOrCreateList(record.language ?? COMMON_LIST).push(record)
    }
    this.indexes = indexPublications(this.publicationsList)
  }

  getById(id: string): PublicationRecord | null {
    const found = this.findRecordOrCollection(id)
    const isItem = found instanceof CollectionRecord && found.id !== id
    return (isItem ? found.items.find((item) => item.id === id) : found) ?? null
  }

  getBySlug(slug: string): PublicationRecord | null {
    return this.getById(this.indexes.idsBySlug.get(slug) ?? '')
  }

  removePublication(id: string): void {
    this.forgetLoadedEntries()
    this.replaceOrRemove(id)
    this.indexes = indexPublications(this.publicationsList)
  }

  /** Replaces the record with this id at its position in the list, or inside its collection. */
  replacePublication(id: string, publication: RawPublication): void {
    const current = this.getById(id)
    const record = toRecord(publication)
    if (!current || !record) return
    this.replaceOrRemove(id, record)
    if (indexedFields.some((field) => record[field] !== current[field])) this.needsSorting = true
  }

  search(searcher: LibrarySearcher, user?: SearchingUser): PublicationRecord[] {
    const { lang, state } = searcher
    // A user can have favourites in several languages.
    const languages =
      state === 'favorites' ? Object.keys(this.publicationsList) : new Set([lang, COMMON_LIST])
    const records = [...languages].flatMap((language) => this.publicationsList[language] ?? [])
    return getSearchStrategy(state)(records, searcher, user)
  }

  /** Sorts the lists and indexes them again if a change has made it necessary. */
  sortRecords(): void {
    if (!this.needsSorting) return
    for (const list of Object.values(this.publicationsList)) sortPublication(list, sortPublicationEnum.WEIGTH)
    this.indexes = indexPublications(this.publicationsList)
    this.needsSorting = false
  }

  /** Makes the next load create a new catalogue, even if it returns the same entries as the last one. */
  private forgetLoadedEntries(): void {
    this.loadedEntries = []
  }

  private getOrCreateList(lang: string): PublicationRecord[] {
    return (this.publicationsList[lang] ??= [])
  }

  /** Returns the record with this id or, if it is in a collection, the collection. */
  private findRecordOrCollection(id: string): PublicationRecord | undefined {
    const position = this.indexes.positions.get(id)
    return position && this.publicationsList[position.lang]?.[position.index]
  }

  /** Replaces a record or, without a new one, removes it. The record can be an item of a collection. */
  private replaceOrRemove(id: string, record?: PublicationRecord): void {
    const position = this.indexes.positions.get(id)
    const found = this.findRecordOrCollection(id)
    if (!position || !found) return
    const isItem = found instanceof CollectionRecord && found.id !== id
    const replacement = isItem ? found.replaceItem(id, record) : record
    this.publicationsList[position.lang]?.splice(position.index, 1, ...(replacement ? [replacement] : []))
  }

  /**
   * Updates a record when another source returns the same publication. Compilations are replaced, and so are
   * collections with another version. Other records keep their data, and only receive the access status from the
   * server.
   */
  private updateRecord(existing: PublicationRecord, newer: PublicationRecord, source: AssetSource): void {
    if (existing instanceof CompilationRecord) {
      this.replacePublication(existing.id, copyDownloadStatus(existing, newer))
      return
    }
    const areCollections = existing instanceof CollectionRecord && newer instanceof CollectionRecord
    let record: PublicationRecord = areCollections ? this.updateCollection(existing, newer) : existing
    const { accessStatus } = newer
    if (source === AssetSources.REMOTE && record.accessStatus !== accessStatus) {
      record = record.with({ accessStatus })
    }
    if (record !== existing) this.replacePublication(record.id, record)
  }

  /**
   * Returns the collection in its newer version. Also adds it to `updatedPublications`, where its reading time includes
   * the downloaded books that the newer version no longer contains.
   */
  private updateCollection(existing: CollectionRecord, newer: CollectionRecord): CollectionRecord {
    if (existing.version === newer.version) return existing
    const merged = existing.merge(newer)
    if (merged !== existing) {
      this.updatedPublications.push(merged.with({ readingTime: sumReadingTime(merged.items) }))
    }
    return merged
  }
}
