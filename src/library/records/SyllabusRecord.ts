/*
 * Selects the fields of a syllabus from a raw entry by name and hands them to the base constructor
 * as one object.
 */
import type { RawPublication } from '@/library/records/PublicationFields'
import { PublicationRecord } from '@/library/records/PublicationRecord'

/** A syllabus; its publication type is "StudyCourse". */
export class SyllabusRecord extends PublicationRecord {
  constructor(source: RawPublication) {
    // Only `id` and `type` have a default; the other fields stay undefined if the entry lacks
    // them. A `type` in the entry takes precedence over "StudyCourse". The cast of `author`
    // converts nothing at run time, so a list would stay a list.
    super({
      assetsSource: source.assetsSource,
      audio: source.audio,
      author: source.author as string | undefined,
      authorId: source.authorId,
      category: source.category,
      description: source.description,
      id: source.id ?? '',
      items: source.items,
      language: source.language,
      lastReadingTime: source.lastReadingTime,
      level: source.level,
      matches: source.matches,
      name: source.name,
      personal: source.personal,
      progress: source.progress,
      publicationStatus: source.publicationStatus,
      publicationType: source.publicationType,
      readingDuration: source.readingDuration,
      readingProgress: source.readingProgress,
      readingTime: source.readingTime,
      status: source.status,
      tableOfContents: source.tableOfContents,
      type: source.type ?? 'StudyCourse',
      userId: source.userId,
      wordsPerMinute: source.wordsPerMinute,
    })
  }
}
