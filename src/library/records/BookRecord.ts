import { authorFormatting } from '@/library/records/authorFormatting'
import { getPublishDate } from '@/library/records/getPublishDate'
import type { RawPublication } from '@/library/records/PublicationFields'
import type { BookMeta } from '@/library/records/PublicationMeta'
import { PublicationRecord } from '@/library/records/PublicationRecord'
import { restoreWordCountFromReadingTime } from '@/library/records/restoreWordCountFromReadingTime'

/** A book of the catalogue, alone or in a collection. */
export class BookRecord extends PublicationRecord {
  declare slug: string
  declare author: string
  declare category: string
  declare bookCategory: string
  declare yrnId: string
  /** Not a number when nobody knows it. */
  declare readingTime: number
  declare wordsCount: number

  constructor(source: RawPublication) {
    const readingTime = Math.abs(source.readingTime ?? NaN)
    super({
      assetsSource: source.assetsSource,
      isContentDownloaded: source.isContentDownloaded ?? false,
      isAudioDownloaded: source.isAudioDownloaded ?? false,
      audio: source.audio,
      slug: source.slug ?? '',
      author: authorFormatting(source.author),
      authorList: source.authorList ?? source.author_list,
      category: source.category ?? '',
      bookCategory: source.bookCategory ?? '',
      cover: source.cover,
      collection: source.collection ?? null,
      date: source.date,
      difficulty: source.difficulty,
      id: source.id ?? '',
      yrnId: source.yrnId ?? '',
      language: source.language,
      level: source.level,
      name: source.name,
      readingTime,
      shortDescription: source.shortDescription,
      genres: source.genres,
      type: source.type ?? 'Book',
      version: source.version,
      weight: source.weight,
      wordsCount: source.wordsCount || restoreWordCountFromReadingTime(readingTime || 0),
      toc: source.toc ?? [],
      publish: source.publish ?? {},
      relatedStudyGuides: source.relatedStudyGuides ?? [],
      accessStatus: source.accessStatus,
    })
  }

  getPublishVersion(): string {
    return this.publish?.version?.value ?? ''
  }

  getPublishDate(): string {
    return getPublishDate(this.date)
  }

  /** The record with what the opened book says about itself. */
  updateByMeta(meta: BookMeta): this {
    return this.with({
      audio: meta.audio,
      author: meta.author,
      authorList: meta.authorList,
      category: meta.category,
      cover: meta.cover,
      collection: meta.collection ?? null,
      date: meta.date,
      difficulty: meta.difficulty,
      yrnId: meta.yrnId ?? '',
      language: meta.language,
      level: meta.level,
      name: meta.name,
      readingTime: meta.readingTime,
      shortDescription: meta.shortDescription,
      genres: meta.genres,
      version: meta.version,
      weight: meta.weight,
      wordsCount: meta.wordsCount,
      toc: meta.toc ?? [],
    })
  }
}
