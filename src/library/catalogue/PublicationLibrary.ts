import { AssetSources, type AssetSource } from '@/core/constants/files/AssetSources'
import { indexPublications } from '@/library/catalogue/indexPublications'
import type { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import { getSearchStrategy, type SearchingUser } from '@/library/catalogue/searching/searchStrategies'
import { sortPublication } from '@/library/catalogue/sortPublication'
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

/** The list of records without a language. */
const COMMON = 'common'

/** What the order of the lists and the indexes depend on. */
const placingFields = ['id', 'slug', 'audio', 'weight', 'author', 'name', 'items'] as const

/** Languages come from outside: one named "constructor" must not find a function. */
const createLists = (lists: PublicationsList = {}): PublicationsList =>
  Object.assign(Object.create(null) as PublicationsList, lists)

/** Books and collections share a table. */
export const belongsToTable = (entry: RawPublication | null, tableType: CataloguedType): boolean =>
  isCataloguedType(entry?.type) && PublicationTableNames[entry.type] === PublicationTableNames[tableType]

const toRecord = (publication: RawPublication): PublicationRecord | undefined =>
  publication instanceof PublicationRecord ? publication : createPublicationRecord(publication)

/** What a source has given for a catalogue. */
export interface SourceEntries {
  source: AssetSource
  data: PublicationsData
}

/** The records of one table in memory: by language, sorted by weight, found by id and by slug. */
export class PublicationLibrary implements Iterable<PublicationRecord> {
  publicationsList = createLists()
  /** Collections that the last fill has brought a newer version of. */
  updatedPublications: PublicationRecord[] = []
  private indexes = indexPublications({})
  private isInOrder = true

  /** The contents tell whether a later load brings something new; none are known of a list that was cut or joined. */
  constructor(public loadedEntries: readonly SourceEntries[] = []) {}

  get size(): number {
    return Object.values(this.publicationsList).reduce((sum, list) => sum + list.length, 0)
  }

  *[Symbol.iterator](): Iterator<PublicationRecord> {
    for (const list of Object.values(this.publicationsList)) yield* list
  }

  /** To change without changing this one; both share the records. */
  copy(): PublicationLibrary {
    const copy: PublicationLibrary = Object.assign(new PublicationLibrary(), this)
    copy.publicationsList = createLists(this.publicationsList)
    for (const [lang, list] of Object.entries(this.publicationsList)) copy.publicationsList[lang] = [...list]
    copy.indexes = { ...this.indexes, positions: new Map(this.indexes.positions) }
    return copy
  }

  /** Adds the records that are missing; those that are there keep their data. */
  addRecords(data: PublicationsData, type: CataloguedType, source: AssetSource, skipSort = false): this {
    const added = new Set<string>()
    this.updatedPublications = []
    for (const [lang, entries] of Object.entries(data)) {
      for (const entry of entries) {
        const record = belongsToTable(entry, type) ? toRecord(entry) : undefined
        if (!record || added.has(record.id)) continue
        const existing = this.getById(record.id)
        if (existing) this.refresh(existing, record, source)
        else {
          added.add(record.id)
          if (record instanceof CollectionRecord) record.readingTime = sumReadingTime(record.items)
          this.append(lang, record)
        }
      }
    }
    if (added.size) this.isInOrder = false
    if (skipSort) this.indexes = indexPublications(this.publicationsList)
    else this.sortRecords()
    return this
  }

  mergeWith(other: PublicationLibrary): void {
    this.loadedEntries = []
    for (const [lang, list] of Object.entries(other.publicationsList)) {
      list.forEach((record) => this.append(lang, record))
    }
    this.isInOrder = false
    this.indexes = indexPublications(this.publicationsList)
  }

  /** Found by its slug only when the catalogue has been put in order. */
  addPublication(publication: RawPublication): PublicationRecord | undefined {
    const record = createPublicationRecord(publication)
    if (!record) return undefined
    const lang = record.language ?? COMMON
    const index = this.append(lang, record) - 1
    this.indexes.positions.set(record.id, { lang, index })
    this.loadedEntries = []
    this.isInOrder = false
    return record
  }

  /** Keeps only these records, and of a collection item its whole collection. */
  resetToDefault(ids: readonly string[]): void {
    this.loadedEntries = []
    const kept = new Set(ids.map((id) => this.getListed(id)))
    this.publicationsList = createLists()
    for (const record of kept) if (record) this.append(record.language ?? COMMON, record)
    this.indexes = indexPublications(this.publicationsList)
  }

  getById(id: string): PublicationRecord | null {
    const listed = this.getListed(id)
    const isItem = listed instanceof CollectionRecord && listed.id !== id
    return (isItem ? listed.items.find((item) => item.id === id) : listed) ?? null
  }

  getBySlug(slug: string): PublicationRecord | null {
    return this.getById(this.indexes.idsBySlug.get(slug) ?? '')
  }

  removePublication(id: string): void {
    this.loadedEntries = []
    this.put(id)
    this.indexes = indexPublications(this.publicationsList)
  }

  /** In its place, which for the item of a collection is inside the collection. */
  replacePublication(id: string, publication: RawPublication): void {
    const current = this.getById(id)
    const record = toRecord(publication)
    if (!current || !record) return
    this.put(id, record)
    if (placingFields.some((field) => record[field] !== current[field])) this.isInOrder = false
  }

  search(searcher: LibrarySearcher, user?: SearchingUser): PublicationRecord[] {
    const { lang, state } = searcher
    const languages = state === 'favorites' ? Object.keys(this.publicationsList) : new Set([lang, COMMON])
    const records = [...languages].flatMap((language) => this.publicationsList[language] ?? [])
    return getSearchStrategy(state)(records, searcher, user)
  }

  needsSorting(): boolean {
    return !this.isInOrder
  }

  /** Sorts the lists and makes the indexes anew, unless nothing has changed that they depend on. */
  sortRecords(): void {
    if (this.isInOrder) return
    for (const list of Object.values(this.publicationsList)) sortPublication(list, 'weight')
    this.indexes = indexPublications(this.publicationsList)
    this.isInOrder = true
  }

  private append(lang: string, record: PublicationRecord): number {
    return (this.publicationsList[lang] ??= []).push(record)
  }

  /** The record itself, or the collection that holds it. */
  private getListed(id: string): PublicationRecord | undefined {
    const position = this.indexes.positions.get(id)
    return position && this.publicationsList[position.lang]?.[position.index]
  }

  private put(id: string, record?: PublicationRecord): void {
    const position = this.indexes.positions.get(id)
    const listed = this.getListed(id)
    if (!position || !listed) return
    const isItem = listed instanceof CollectionRecord && listed.id !== id
    const replacement = isItem ? listed.replaceItem(id, record) : record
    this.publicationsList[position.lang]?.splice(position.index, 1, ...(replacement ? [replacement] : []))
  }

  /** What a later source may change of a record: its access status, and a collection of another version. */
  private refresh(existing: PublicationRecord, newer: PublicationRecord, source: AssetSource): void {
    if (existing instanceof CompilationRecord) {
      // Its row on the device only tells where the files lie: the user may have changed the rest elsewhere.
      const { assetsSource, isContentDownloaded, isAudioDownloaded } = existing
      const record = newer.with({ assetsSource, isContentDownloaded, isAudioDownloaded })
      return this.replacePublication(existing.id, record)
    }
    let record = existing
    if (existing instanceof CollectionRecord && newer instanceof CollectionRecord) {
      const merged = existing.version === newer.version ? existing : existing.merge(newer)
      if (merged !== existing) {
        this.updatedPublications.push(merged.with({ readingTime: sumReadingTime(merged.items) }))
      }
      record = merged
    }
    const { accessStatus } = newer
    if (source === AssetSources.REMOTE && record.accessStatus !== accessStatus) {
      record = record.with({ accessStatus })
    }
    if (record !== existing) this.replacePublication(record.id, record)
  }
}
