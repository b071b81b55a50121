import type { AuthorEntry } from '@/assets/BookMetaFile'
import { Base62 } from '@/core/utilities/Base62'

/** An author without a slug is found by a short hash of the name. */
export const getAuthorSlug = ({ slug, name = '' }: Partial<AuthorEntry>): string =>
  slug || Base62.stringToBase62(name.trim())
