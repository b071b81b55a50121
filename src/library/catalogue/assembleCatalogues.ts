import { chunk } from 'es-toolkit'
import { AssetSources, type AssetSource } from '@/core/constants/files/AssetSources'
import { getLogger } from '@/core/logging/Logger'
import { createYieldToBrowser } from '@/library/catalogue/createYieldToBrowser'
import { isSamePublicationsData } from '@/library/catalogue/isSamePublicationsData'
import {
  belongsToTable,
  PublicationLibrary,
  type SourceEntries,
} from '@/library/catalogue/PublicationLibrary'
import { createPublicationRecord } from '@/library/records/createPublicationRecord'
import type { PublicationsData, RawPublication } from '@/library/records/PublicationFields'
import type { PublicationRecord } from '@/library/records/PublicationRecord'
import {
  isCataloguedType,
  PublicationTableNames,
  type CataloguedType,
  type CatalogueName,
} from '@/library/records/PublicationTableNames'
import { sumReadingTime } from '@/library/records/sumReadingTime'

export type Catalogues = Record<CatalogueName, PublicationLibrary>

/** The publications that the device or the server has returned. */
export interface CatalogueSource {
  source: AssetSource
  publicationsData: PublicationsData
  suggestedBooks?: PublicationsData
}

interface AssembledCatalogues {
  /** Does not contain the catalogues for which the sources have returned nothing new. */
  catalogues: Partial<Catalogues>
  /** Collections for which the server has another version than the device. */
  updatedCollections: PublicationRecord[]
}

/** The number of records to create before the browser may render. */
const RECORDS_PER_STEP = 200

const logger = getLogger('LibraryStore')

const isInvalidEntry = (entry: RawPublication | null): boolean =>
  !isCataloguedType(entry?.type) ||
  !(entry?.id ?? entry?._id ?? entry?.classId) ||
  (entry.type === 'Collection' && !Array.isArray(entry.items))

function logInvalidEntries(sources: readonly CatalogueSource[]): void {
  const lists = sources.flatMap(({ publicationsData }) => Object.values(publicationsData))
  const count = lists.reduce((sum, list) => sum + list.filter(isInvalidEntry).length, 0)
  if (count) logger.warn(`${count} entries of the catalogue are invalid`)
}

/** Returns the lists that `mapList` creates for each language, without empty ones. */
const mapLists = (
  data: PublicationsData,
  mapList: (list: RawPublication[]) => RawPublication[],
): PublicationsData => {
  const lists = Object.entries(data).map(([language, list]) => [language, mapList(list)] as const)
  return Object.fromEntries(lists.filter(([, list]) => list.length))
}

/**
 * Adds the fields of the suggested book to each suggestion. The suggestion's own fields take precedence. Suggestions
 * whose books are not in the catalogue are left out.
 */
const addBookFields = (suggestedBooks: PublicationsData, books: PublicationLibrary): PublicationsData =>
  mapLists(suggestedBooks, (list) =>
    list.flatMap((entry) => {
      const book = books.getById(entry?.id ?? '')
      return book ? { ...book, ...entry } : []
    }),
  )

/** Returns a copy of a library set with the total reading time of its books. */
export function withReadingTime(set: RawPublication, books: PublicationLibrary): RawPublication {
  // An invalid entry can contain a single id instead of a list.
  const ids = [set.publicationIds ?? []].flat()
  return { ...set, readingTime: sumReadingTime(ids.flatMap((id) => books.getById(id) ?? [])) }
}

/** Selects the entries of this type from each source. */
function selectEntries(
  type: CataloguedType,
  sources: readonly CatalogueSource[],
  books: PublicationLibrary,
): SourceEntries[] {
  if (type === 'SuggestedBook') {
    const suggestedBooks = sources.findLast((source) => source.suggestedBooks)?.suggestedBooks ?? {}
    return [{ source: AssetSources.REMOTE, data: addBookFields(suggestedBooks, books) }]
  }
  const select = (list: RawPublication[]): RawPublication[] => {
    const entries = list.filter((entry) => belongsToTable(entry, type))
    return type === 'LibrarySet' ? entries.map((set) => withReadingTime(set, books)) : entries
  }
  return sources.map(({ source, publicationsData }) => ({
    source,
    data: mapLists(publicationsData, select),
  }))
}

const areSameEntries = (first: readonly SourceEntries[], second: readonly SourceEntries[]): boolean =>
  first.length === second.length &&
  first.every(({ data }, index) => isSamePublicationsData(data, second[index]?.data ?? {}))

/**
 * Creates the records of each language. Works in small steps, because the highlighting of the spoken word would
 * otherwise stop for a moment.
 */
async function createRecords(
  data: PublicationsData,
  yieldToBrowser: () => Promise<void>,
): Promise<Record<string, PublicationRecord[]>> {
  const records: Record<string, PublicationRecord[]> = {}
  for (const [language, list] of Object.entries(data)) {
    const created: PublicationRecord[] = (records[language] = [])
    for (const entries of chunk(list, RECORDS_PER_STEP)) {
      created.push(...entries.flatMap((entry) => createPublicationRecord(entry) ?? []))
      await yieldToBrowser()
    }
  }
  return records
}

/** Creates new catalogues for these types, without changing the current ones. */
export async function assembleCatalogues(
  types: readonly CataloguedType[],
  sources: readonly CatalogueSource[],
  current: Readonly<Catalogues>,
): Promise<AssembledCatalogues> {
  const yieldToBrowser = createYieldToBrowser()
  const catalogues: Partial<Catalogues> = {}
  const updatedCollections: PublicationRecord[] = []
  // Books come first, because suggestions and library sets need their data.
  const sortedTypes = types.toSorted((first, second) => Number(second === 'Book') - Number(first === 'Book'))
  for (const type of sortedTypes) {
    const name = PublicationTableNames[type]
    const sourceEntries = selectEntries(type, sources, catalogues.books ?? current.books)
    if (areSameEntries(sourceEntries, current[name].loadedEntries)) continue
    const catalogue = new PublicationLibrary(sourceEntries)
    for (const { source, data } of sourceEntries) {
      const records = await createRecords(data, yieldToBrowser)
      updatedCollections.push(...catalogue.addRecords(records, type, source).updatedPublications)
      await yieldToBrowser()
    }
    catalogues[name] = catalogue
  }
  // The regular updates mostly return the same entries again. Their errors have already been logged.
  if (Object.keys(catalogues).length) logInvalidEntries(sources)
  return { catalogues, updatedCollections }
}
