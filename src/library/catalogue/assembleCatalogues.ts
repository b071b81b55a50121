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

/** What one source knows of the publications. */
export interface CatalogueSource {
  source: AssetSource
  publicationsData: PublicationsData
  suggestedBooks?: PublicationsData
}

interface AssembledCatalogues {
  /** Only those that hold something new. */
  catalogues: Partial<Catalogues>
  /** Collections of another version than the device has. */
  updatedPublications: PublicationRecord[]
}

const RECORDS_PER_STEP = 200

const logger = getLogger('LibraryStore')

const isBroken = (entry: RawPublication | null): boolean =>
  !isCataloguedType(entry?.type) ||
  !(entry?.id ?? entry?._id ?? entry?.classId) ||
  (entry.type === 'Collection' && !Array.isArray(entry.items))

function logBrokenEntries(sources: readonly CatalogueSource[]): void {
  const lists = sources.flatMap(({ publicationsData }) => Object.values(publicationsData))
  const number = lists.reduce((sum, list) => sum + list.filter(isBroken).length, 0)
  if (number) logger.warn(`${number} entries of the catalogue are broken`)
}

const mapData = (
  data: PublicationsData,
  change: (list: RawPublication[]) => RawPublication[],
): PublicationsData => {
  const lists = Object.entries(data).map(([language, list]) => [language, change(list)] as const)
  return Object.fromEntries(lists.filter(([, list]) => list.length))
}

/** Suggestions name books; what they say themselves lies over the book's record. */
const describeSuggestions = (suggestedBooks: PublicationsData, books: PublicationLibrary): PublicationsData =>
  mapData(suggestedBooks, (list) =>
    list.flatMap((entry) => {
      const book = books.getById(entry?.id ?? '')
      return book ? { ...book, ...entry } : []
    }),
  )

export const withReadingTime = (set: RawPublication, books: PublicationLibrary): RawPublication => ({
  ...set,
  readingTime: sumReadingTime([set.publicationIds ?? []].flat().flatMap((id) => books.getById(id) ?? [])),
})

function selectContents(
  type: CataloguedType,
  sources: readonly CatalogueSource[],
  books: PublicationLibrary,
): SourceEntries[] {
  if (type === 'SuggestedBook') {
    const suggestedBooks = sources.findLast((source) => source.suggestedBooks)?.suggestedBooks ?? {}
    return [{ source: AssetSources.REMOTE, data: describeSuggestions(suggestedBooks, books) }]
  }
  const select = (list: RawPublication[]): RawPublication[] => {
    const entries = list.filter((entry) => belongsToTable(entry, type))
    return type === 'LibrarySet' ? entries.map((set) => withReadingTime(set, books)) : entries
  }
  return sources.map(({ source, publicationsData }) => ({ source, data: mapData(publicationsData, select) }))
}

const isSameContents = (first: readonly SourceEntries[], second: readonly SourceEntries[]): boolean =>
  first.length === second.length &&
  first.every(({ data }, place) => isSamePublicationsData(data, second[place]?.data ?? {}))

/** The records of a source in steps: thousands of them would stop the narration's light. */
async function createRecords(data: PublicationsData, pause: () => Promise<void>): Promise<PublicationsData> {
  const records: PublicationsData = {}
  for (const [language, list] of Object.entries(data)) {
    const created: RawPublication[] = (records[language] = [])
    for (const entries of chunk(list, RECORDS_PER_STEP)) {
      created.push(...entries.flatMap((entry) => createPublicationRecord(entry) ?? []))
      await pause()
    }
  }
  return records
}

/** Builds the catalogues of these types aside; the current ones stay as they are. */
export async function assembleCatalogues(
  types: readonly CataloguedType[],
  sources: readonly CatalogueSource[],
  current: Readonly<Catalogues>,
): Promise<AssembledCatalogues> {
  const pause = createYieldToBrowser()
  const catalogues: Partial<Catalogues> = {}
  const updatedPublications: PublicationRecord[] = []
  // Suggestions and library sets are made of books.
  for (const type of types.toSorted(
    (first, second) => Number(second === 'Book') - Number(first === 'Book'),
  )) {
    const name = PublicationTableNames[type]
    const contents = selectContents(type, sources, catalogues.books ?? current.books)
    if (isSameContents(contents, current[name].loadedEntries)) continue
    const catalogue = new PublicationLibrary(contents)
    for (const { source, data } of contents) {
      const records = await createRecords(data, pause)
      updatedPublications.push(...catalogue.addRecords(records, type, source).updatedPublications)
      await pause()
    }
    catalogues[name] = catalogue
  }
  if (Object.keys(catalogues).length) logBrokenEntries(sources)
  return { catalogues, updatedPublications }
}
