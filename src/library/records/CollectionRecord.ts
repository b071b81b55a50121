import { authorFormatting } from '@/library/records/authorFormatting'
import { AssetSources } from '@/core/constants/files/AssetSources'
import { BookRecord } from '@/library/records/BookRecord'
import { getPublishDate } from '@/library/records/getPublishDate'
import { isValidRecord } from '@/library/records/isValidRecord'
import type { RawPublication } from '@/library/records/PublicationFields'
import { PublicationRecord } from '@/library/records/PublicationRecord'
import { parseCovers } from '@/library/records/parseCovers'
import { sumReadingTime } from '@/library/records/sumReadingTime'

/** Creates the records of the books in a collection. `collection` is set to its id, and `category` to its category. */
function createItemRecords({ id, category = '', items }: RawPublication): BookRecord[] {
  return (Array.isArray(items) ? items : []).flatMap((source) => {
    const item = new BookRecord(Object(source) as RawPublication)
    if (!isValidRecord(item)) return []
    item.collection = id
    item.category = category
    return item
  })
}

/** Several books that the catalogue shows as one. */
export class CollectionRecord extends PublicationRecord {
  declare items: BookRecord[]

  constructor(source: RawPublication) {
    super(source.id ?? '', source.type ?? 'Collection')
    this.audio = source.audio
    this.assetsSource = source.assetsSource
    this.author = authorFormatting(source.author) || undefined
    // Ignored even if the source contains it. Filters and links use `author` instead.
    this.authorList = undefined
    this.category = source.category ?? ''
    this.cover = parseCovers(source.cover)
    this.difficulty = source.difficulty
    this.items = createItemRecords(source)
    this.yrnId = source.yrnId ?? ''
    this.language = source.language ?? undefined
    this.level = source.level
    this.name = source.name
    this.date = source.date
    this.slug = source.slug ?? ''
    this.version = source.version
    this.readingTime = source.readingTime
    this.shortDescription = source.shortDescription
    this.genres = Array.isArray(source.genres) ? source.genres : undefined
    this.weight = source.weight
    this.publish = source.publish ?? {}
    this.wordsCount = source.wordsCount
    this.accessStatus = source.accessStatus
    this.bookCategory = source.bookCategory ?? ''
  }

  getPublishVersion(): string {
    return this.publish?.version?.value ?? ''
  }

  getPublishDate(): string {
    return getPublishDate(this.date)
  }

  /**
   * Returns the newer version, together with the downloaded books of this version, even if the newer one no longer
   * contains them. Returns this version if the newer one is empty.
   */
  merge(newer: CollectionRecord): CollectionRecord {
    if (!newer.items.length) return this
    const localItems = new Map(
      this.items
        .filter(({ assetsSource }) => assetsSource === AssetSources.FS)
        .map((item) => [item.id, item]),
    )
    const newerItems = newer.items.map((item) => localItems.get(item.id) ?? item)
    const newerIds = new Set(newerItems.map(({ id }) => id))
    const removedItems = [...localItems.values()].filter(({ id }) => !newerIds.has(id))
    return new CollectionRecord({
      ...newer,
      assetsSource: this.assetsSource,
      items: [...newerItems, ...removedItems],
      // These sums do not include the books that the newer version no longer contains.
      wordsCount: newerItems.reduce((sum, { wordsCount }) => sum + wordsCount, 0),
      readingTime: sumReadingTime(newerItems),
    })
  }

  /** Returns a copy in which the item is replaced or, without a new item, removed. */
  replaceItem(id: string, item?: PublicationRecord): this {
    const replacement = item ? [item.with({ collection: this.id, category: this.category })] : []
    return this.with({
      items: this.items.flatMap((current) => (current.id === id ? replacement : [current])),
    })
  }

  override toParsedJson(): RawPublication {
    return { ...super.toParsedJson(), items: this.items.map((item) => item.toParsedJson()) }
  }
}
