import { LibraryCategoryKeys } from '@/core/constants/navigation/LibraryCategoryKeys'
import { BookRecord } from '@/library/records/BookRecord'
import type { RawPublication } from '@/library/records/PublicationFields'
import type { BookMeta } from '@/library/records/PublicationMeta'

/** A book that the application suggests to the user. Its category is always "SuggestedBook". */
export class SuggestedBookRecord extends BookRecord {
  constructor(source: RawPublication) {
    super(source)
    this.category = LibraryCategoryKeys.SUGGESTED_BOOK
    this.bookCategory = source.bookCategory || source.category || ''
  }

  /** Keeps the category "SuggestedBook". The file "meta.json" contains the book's own category. */
  override updateByMeta(meta: BookMeta): this {
    return super.updateByMeta(meta).with({ category: this.category })
  }
}
