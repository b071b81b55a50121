import type { AuthorEntry } from '@/assets/BookMetaFile'
import { Base62 } from '@/core/utilities/Base62'

/** Returns the author's slug. If there is none, it is made from the name. */
export const getAuthorSlug = ({ slug, name = '' }: Partial<AuthorEntry>): string =>
  slug || Base62.stringToBase62(name.trim())
