import { AppConstants } from '@/core/constants/AppConstants'
import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { pathJoin } from '@/core/utilities/pathJoin'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

/** An address below another one, whose query stays. */
export function addressBelow(base: string, ...pieces: string[]): string {
  const address = new URL(base)
  address.pathname = pathJoin([address.pathname, ...pieces])
  return address.href
}

/** Nothing for a book that the markup system does not know. */
export const markupLink = (base: string, { id, type, yrnId }: PublicationRecord): string | undefined =>
  type === PublicationTypes.COLLECTION
    ? addressBelow(base, 'collections', id)
    : yrnId && addressBelow(base, 'books', yrnId, 'display')

export const readerLink = (base: string, { id, type, slug }: PublicationRecord): string =>
  addressBelow(base, type === PublicationTypes.COLLECTION ? 'collection' : '', slug || id)

export const countPages = (words = 0): number =>
  Math.max(1, Math.round(words / AppConstants.AVERAGE_PAGE_WORDS_COUNT))
