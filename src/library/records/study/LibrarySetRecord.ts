/*
 * Copies the known fields of a raw library set into a record, with defaults for those that a new
 * set may lack.
 */
import type { RawPublication } from '@/library/records/PublicationFields'
import { PublicationRecord } from '@/library/records/PublicationRecord'

/** A selection of books by an administrator. */
export class LibrarySetRecord extends PublicationRecord {
  declare publicationIds: string[]

  constructor(source: RawPublication) {
    super(source.id ?? '', source.type ?? 'LibrarySet')
    this.name = source.name
    this.createdAt = source.createdAt
    this.statusModifiedAt = source.statusModifiedAt
    this.description = source.description ?? ''
    // A missing list becomes an empty one. A given array is shared with the source, so changing it
    // in place affects both.
    this.publicationIds = source.publicationIds ?? []
    this.readingTime = source.readingTime ?? 0
    this.category = source.category
    this.publicationStatus = source.publicationStatus
    this.isOriginal = source.isOriginal
    this.copyId = source.copyId
    this.originalId = source.originalId
  }
}
