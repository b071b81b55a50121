import { BookRecord } from '@/library/records/BookRecord'
import { CollectionRecord } from '@/library/records/CollectionRecord'
import { CompilationRecord } from '@/library/records/CompilationRecord'
import { LibrarySetRecord } from '@/library/records/study/LibrarySetRecord'
import { isValidRecord } from '@/library/records/isValidRecord'
import type { RawPublication } from '@/library/records/PublicationFields'
import type { PublicationRecord } from '@/library/records/PublicationRecord'
import { isCataloguedType, type CataloguedType } from '@/library/records/PublicationTableNames'
import { StudyClassRecord } from '@/library/records/study/StudyClassRecord'
import { StudyGuideRecord } from '@/library/records/study/StudyGuideRecord'
import { SuggestedBookRecord } from '@/library/records/SuggestedBookRecord'
import { SyllabusRecord } from '@/library/records/study/SyllabusRecord'

const recordClasses: Record<CataloguedType, new (source: RawPublication) => PublicationRecord> = {
  Book: BookRecord,
  SuggestedBook: SuggestedBookRecord,
  Collection: CollectionRecord,
  StudyGuide: StudyGuideRecord,
  StudyCourse: SyllabusRecord,
  LibrarySet: LibrarySetRecord,
  StudyClass: StudyClassRecord,
  Compilation: CompilationRecord,
}

/**
 * Creates the record for an entry. Returns undefined if the entry is invalid or the catalogue does not contain its
 * type.
 */
export function createPublicationRecord(source: RawPublication | null): PublicationRecord | undefined {
  if (!isCataloguedType(source?.type)) return undefined
  try {
    const record = new recordClasses[source.type](source)
    return isValidRecord(record) ? record : undefined
  } catch {
    // A field has an unexpected type, for example a number instead of the author's name.
    return undefined
  }
}
