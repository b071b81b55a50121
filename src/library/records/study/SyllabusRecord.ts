/*
 * Copies the known fields of a raw syllabus into a record, so anything not listed in the
 * constructor is left behind. No reading time or progress is calculated here; missing values stay
 * undefined.
 */
import { authorFormatting } from '@/library/records/authorFormatting'
import type { RawPublication } from '@/library/records/PublicationFields'
import { PublicationRecord } from '@/library/records/PublicationRecord'

/** A list of publications to study. Its type is "StudyCourse". */
export class SyllabusRecord extends PublicationRecord {
  constructor(source: RawPublication) {
    super(source.id ?? '', source.type ?? 'StudyCourse')
    this.assetsSource = source.assetsSource
    this.audio = source.audio
    // `||` rather than `??`, because an empty string also has to count as no author.
    this.author = authorFormatting(source.author) || undefined
    this.authorId = source.authorId
    this.category = source.category
    this.description = source.description
    // The items are neither checked nor copied, so the record and its source share one list.
    this.items = source.items
    this.language = source.language
    this.lastReadingTime = source.lastReadingTime
    this.level = source.level
    this.matches = source.matches
    this.name = source.name
    this.personal = source.personal
    this.progress = source.progress
    this.publicationStatus = source.publicationStatus
    this.publicationType = source.publicationType
    this.readingDuration = source.readingDuration
    this.readingProgress = source.readingProgress
    this.readingTime = source.readingTime
    this.status = source.status
    this.tableOfContents = source.tableOfContents
    this.userId = source.userId
    this.wordsPerMinute = source.wordsPerMinute
  }
}
