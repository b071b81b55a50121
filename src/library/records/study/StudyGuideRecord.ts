/*
 * Turns a raw study guide from the server or the device into a record with one uniform id. Most
 * fields are copied as they are, so absent ones stay undefined and lists are shared with the
 * source. The author and the covers are the exceptions, since they are normalised or checked
 * first.
 */
import { authorFormatting } from '@/library/records/authorFormatting'
import type { RawPublication } from '@/library/records/PublicationFields'
import { PublicationRecord } from '@/library/records/PublicationRecord'
import { parseCovers } from '@/library/records/parseCovers'

/** An editor's notes and exercises for a book. */
export class StudyGuideRecord extends PublicationRecord {
  constructor(source: RawPublication) {
    // Entries from the server have an `_id`, those from the device an `id`.
    super(source._id ?? source.id ?? '', source.type ?? 'StudyGuide')
    this.assetsSource = source.assetsSource
    this.audio = source.audio
    // An empty result becomes undefined, so that "no author" has one form.
    this.author = authorFormatting(source.author) || undefined
    this.authors = source.authors
    this.bitRate = source.bitRate
    this.bookId = source.bookId
    this.bookSize = source.bookSize
    this.bookVocabularyLevel = source.bookVocabularyLevel
    this.category = source.category
    this.cover = parseCovers(source.cover)
    this.coverFile = source.coverFile
    this.description = source.description
    this.difficulty = source.difficulty
    this.exercises = source.exercises
    this.fileName = source.fileName
    this.hasThumbnail = source.hasThumbnail
    this.isOriginal = source.isOriginal
    this.language = source.language
    this.level = source.level
    this.mediaSize = source.mediaSize
    this.mimetype = source.mimetype
    this.name = source.name
    this.originalFileName = source.originalFileName
    this.paraCount = source.paraCount
    this.paragraphsNumber = source.paragraphsNumber
    this.publicationStatus = source.publicationStatus
    // Copied without an estimate: a guide with a reading time but no `wordsCount` has an undefined
    // word count, unlike a book.
    this.readingTime = source.readingTime
    this.sourceURL = source.sourceURL
    this.status = source.status
    this.statusModifiedAt = source.statusModifiedAt
    // Links an original to its copy: once `g` has been copied as `g2`, `g` holds "g2" here.
    this.studyGuideCopyId = source.studyGuideCopyId
    this.toc = source.toc
    this.totalCharacters = source.totalCharacters
    this.userIds = source.userIds
    this.version = source.version
    this.weight = source.weight
    this.wordsCount = source.wordsCount
    this.wordsPerMinute = source.wordsPerMinute
  }
}
