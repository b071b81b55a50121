/*
 * Builds the argument for the base constructor by naming each field, so any other key of the raw
 * entry goes no further.
 */
import type { RawPublication } from '@/library/records/PublicationFields'
import { PublicationRecord } from '@/library/records/PublicationRecord'

/** A set of books that an administrator has put together. */
export class LibrarySetRecord extends PublicationRecord {
  /**
   * With `declare`, this line only makes the type stricter. A real class field could be reset to
   * undefined after `super` returns.
   */
  declare publicationIds: string[]

  constructor(source: RawPublication) {
    super({
      id: source.id ?? '',
      name: source.name,
      createdAt: source.createdAt,
      statusModifiedAt: source.statusModifiedAt,
      description: source.description ?? '',
      publicationIds: source.publicationIds ?? [],
      readingTime: source.readingTime ?? 0,
      category: source.category,
      publicationStatus: source.publicationStatus,
      isOriginal: source.isOriginal,
      copyId: source.copyId,
      originalId: source.originalId,
      type: source.type ?? 'LibrarySet',
    })
  }
}
