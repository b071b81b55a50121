import { authorFormatting } from '@/library/records/authorFormatting'
import { getPublishDate } from '@/library/records/getPublishDate'
import type { RawPublication } from '@/library/records/PublicationFields'
import type { BookMeta } from '@/library/records/PublicationMeta'
import { PublicationRecord } from '@/library/records/PublicationRecord'
import { parseAuthorList } from '@/library/records/parseAuthorList'
import { parseCovers } from '@/library/records/parseCovers'
import { restoreWordCountFromReadingTime } from '@/library/records/restoreWordCountFromReadingTime'

/** A book in the catalogue. It can be part of a collection. */
export class BookRecord extends PublicationRecord {
  declare slug: string
  declare author: string
  declare category: string
  declare bookCategory: string
  declare yrnId: string
  /** In ms, never negative. NaN if it is unknown. */
  declare readingTime: number
  declare wordsCount: number

  constructor(source: RawPublication) {
    super(source.id ?? '', source.type ?? 'Book')
    this.assetsSource = source.assetsSource
    this.isContentDownloaded = source.isContentDownloaded ?? false
    this.isAudioDownloaded = source.isAudioDownloaded ?? false
    this.audio = source.audio
    this.slug = source.slug ?? ''
    this.author = authorFormatting(source.author)
    this.authorList = parseAuthorList(source.authorList ?? source.author_list)
    this.category = source.category ?? ''
    this.bookCategory = source.bookCategory ?? ''
    this.cover = parseCovers(source.cover)
    this.collection = source.collection ?? null
    this.date = source.date
    this.difficulty = source.difficulty
    this.yrnId = source.yrnId ?? ''
    this.language = source.language ?? undefined
    this.level = source.level
    this.name = source.name
    this.readingTime = Math.abs(source.readingTime ?? NaN)
    this.shortDescription = source.shortDescription
    this.genres = Array.isArray(source.genres) ? source.genres : undefined
    this.version = source.version
    this.weight = source.weight
    this.wordsCount = source.wordsCount || restoreWordCountFromReadingTime(this.readingTime || 0)
    this.toc = source.toc ?? []
    this.publish = source.publish ?? {}
    this.relatedStudyGuides = source.relatedStudyGuides ?? []
    this.accessStatus = source.accessStatus
  }

  getPublishVersion(): string {
    return this.publish?.version?.value ?? ''
  }

  getPublishDate(): string {
    return getPublishDate(this.date)
  }

  /** Returns a copy with the data from the file "meta.json" of the opened book. */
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
