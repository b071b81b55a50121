/*
 * Selects the fields of a study guide from a raw entry by name and hands them to the base
 * constructor as one object. A new field has to be added to this list, because keys that are not
 * named here are dropped.
 */
import type { RawPublication } from '@/library/records/PublicationFields'
import { PublicationRecord } from '@/library/records/PublicationRecord'

/** A study guide of a book. */
export class StudyGuideRecord extends PublicationRecord {
  constructor(source: RawPublication) {
    // `_id` wins if an entry has both ids. Since `??` skips only null and undefined, an empty
    // `_id` is kept and `id` is not tried. The cast of `author` affects the compiler only: a list
    // of names would pass through as a list, without being joined.
    super({
      assetsSource: source.assetsSource,
      audio: source.audio,
      author: source.author as string | undefined,
      authors: source.authors,
      bitRate: source.bitRate,
      bookId: source.bookId,
      bookSize: source.bookSize,
      bookVocabularyLevel: source.bookVocabularyLevel,
      category: source.category,
      cover: source.cover,
      coverFile: source.coverFile,
      description: source.description,
      difficulty: source.difficulty,
      exercises: source.exercises,
      fileName: source.fileName,
      hasThumbnail: source.hasThumbnail,
      // The server's entries carry `_id`, the rows on the device `id`.
      id: source._id ?? source.id ?? '',
      isOriginal: source.isOriginal,
      language: source.language,
      level: source.level,
      mediaSize: source.mediaSize,
      mimetype: source.mimetype,
      name: source.name,
      originalFileName: source.originalFileName,
      paraCount: source.paraCount,
      paragraphsNumber: source.paragraphsNumber,
      publicationStatus: source.publicationStatus,
      readingTime: source.readingTime,
      sourceURL: source.sourceURL,
      status: source.status,
      statusModifiedAt: source.statusModifiedAt,
      studyGuideCopyId: source.studyGuideCopyId,
      toc: source.toc,
      totalCharacters: source.totalCharacters,
      type: source.type ?? 'StudyGuide',
      userIds: source.userIds,
      version: source.version,
      weight: source.weight,
      wordsCount: source.wordsCount,
      wordsPerMinute: source.wordsPerMinute,
    })
  }
}
