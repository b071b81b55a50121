import { AssetSources } from '@/core/constants/files/AssetSources'
import { BookRecord } from '@/library/records/BookRecord'
import { getPublishDate } from '@/library/records/getPublishDate'
import type { RawPublication } from '@/library/records/PublicationFields'
import { PublicationRecord } from '@/library/records/PublicationRecord'
import { sumReadingTime } from '@/library/records/sumReadingTime'

const isItem = (item: unknown): item is RawPublication => Boolean((item as RawPublication | null)?.id)

/** Books that the catalogue shows as one. */
export class CollectionRecord extends PublicationRecord {
  declare items: BookRecord[]

  constructor(source: RawPublication) {
    const { id = '', category } = source
    const items = Array.isArray(source.items) ? source.items.filter(isItem) : []
    super({
      audio: source.audio,
      assetsSource: source.assetsSource,
      author: source.author as string | undefined,
      authorList: undefined,
      category,
      cover: source.cover,
      difficulty: source.difficulty,
      id,
      items: items.map((item) => new BookRecord({ ...item, collection: id, category })),
      yrnId: source.yrnId ?? '',
      language: source.language,
      level: source.level,
      name: source.name,
      date: source.date,
      slug: source.slug ?? '',
      version: source.version,
      readingTime: source.readingTime,
      shortDescription: source.shortDescription,
      genres: source.genres,
      type: source.type ?? 'Collection',
      weight: source.weight,
      publish: source.publish ?? {},
      wordsCount: source.wordsCount,
      accessStatus: source.accessStatus,
      bookCategory: source.bookCategory ?? '',
    })
  }

  getPublishVersion(): string {
    return this.publish?.version?.value ?? ''
  }

  getPublishDate(): string {
    return getPublishDate(this.date)
  }

  /** A newer version of this collection; books on the device stay, even when it no longer names them. */
  merge(newer: CollectionRecord): CollectionRecord {
    if (!newer.items.length) return this
    const onDevice = new Map(
      this.items
        .filter(({ assetsSource }) => assetsSource === AssetSources.FS)
        .map((item) => [item.id, item]),
    )
    const named = newer.items.map((item) => onDevice.get(item.id) ?? item)
    named.forEach(({ id }) => onDevice.delete(id))
    return new CollectionRecord({
      ...newer,
      assetsSource: this.assetsSource,
      items: [...named, ...onDevice.values()],
      wordsCount: named.reduce((sum, { wordsCount }) => sum + wordsCount, 0),
      readingTime: sumReadingTime(named),
    })
  }

  override toParsedJson(): RawPublication {
    return { ...super.toParsedJson(), items: this.items.map((item) => item.toParsedJson()) }
  }
}
