import { BookRecord } from '@/library/records/BookRecord'
import { CollectionRecord } from '@/library/records/CollectionRecord'
import { CompilationRecord } from '@/library/records/CompilationRecord'
import { LibrarySetRecord } from '@/library/records/LibrarySetRecord'
import type { RawPublication } from '@/library/records/PublicationFields'
import type { PublicationRecord } from '@/library/records/PublicationRecord'
import { isCataloguedType, type CataloguedType } from '@/library/records/PublicationTableNames'
import { StudyClassRecord } from '@/library/records/StudyClassRecord'
import { StudyGuideRecord } from '@/library/records/StudyGuideRecord'
import { SuggestedBookRecord } from '@/library/records/SuggestedBookRecord'
import { SyllabusRecord } from '@/library/records/SyllabusRecord'

const records: Record<CataloguedType, new (source: RawPublication) => PublicationRecord> = {
  Book: BookRecord,
  SuggestedBook: SuggestedBookRecord,
  Collection: CollectionRecord,
  StudyGuide: StudyGuideRecord,
  StudyCourse: SyllabusRecord,
  LibrarySet: LibrarySetRecord,
  StudyClass: StudyClassRecord,
  Compilation: CompilationRecord,
}

/** Nothing for an entry without an id or of a type that the catalogue does not hold. */
export function createPublicationRecord(source: RawPublication): PublicationRecord | undefined {
  const record = isCataloguedType(source.type) ? new records[source.type](source) : undefined
  return record?.id ? record : undefined
}
