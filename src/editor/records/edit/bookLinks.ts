import { AppConstants } from '@/core/constants/AppConstants'
import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { pathJoin } from '@/core/utilities/pathJoin'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

/** Appends segments to the path of a URL, and keeps its query. */
export function appendToUrl(base: string, ...segments: string[]): string {
  const url = new URL(base)
  url.pathname = pathJoin([url.pathname, ...segments])
  return url.href
}

/**
 * Returns the URL of a publication in YRN, the book markup system. Returns undefined or "" if a book has no id there.
 */
export const buildYrnUrl = (base: string, { id, type, yrnId }: PublicationRecord): string | undefined =>
  type === PublicationTypes.COLLECTION
    ? appendToUrl(base, 'collections', id)
    : yrnId && appendToUrl(base, 'books', yrnId, 'display')

/** Returns the URL of a publication in this application. */
export const buildReaderUrl = (base: string, { id, type, slug }: PublicationRecord): string =>
  appendToUrl(base, type === PublicationTypes.COLLECTION ? 'collection' : '', slug || id)

export const estimatePageCount = (wordCount = 0): number =>
  Math.max(1, Math.round(wordCount / AppConstants.AVERAGE_PAGE_WORDS_COUNT))
