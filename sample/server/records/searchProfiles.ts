import type { BookEntry } from '../../library/publishing/Publication'
import { isAvailable, matchesStatusFilter } from '../files/isAvailable'
import { filterAndSort } from './filterAndSort'
import type { ProfileWithBooks } from './listProfiles'

/**
 * Returns the profiles that match the filters of a request, in the requested order. They contain only the books that
 * the page of the author or genre shows.
 */
export function searchProfiles(
  profiles: ProfileWithBooks[],
  filters: Record<string, unknown>,
): ProfileWithBooks[] {
  const { accessStatus, filterLanguage } = filters
  const hasLanguage = ({ language }: BookEntry): boolean => !filterLanguage || language === filterLanguage
  /** An author or genre is available if one of the books is. */
  const hasAccessStatus = (books: BookEntry[]): boolean =>
    matchesStatusFilter(books.some(isAvailable), accessStatus)

  const matches = profiles
    .filter(({ books }) => hasAccessStatus(books) && books.some(hasLanguage))
    .map(({ profile, books }) => ({ profile, books: books.filter(hasLanguage).filter(isAvailable) }))
  // `filterAndSort` needs the fields of the profile at the top level.
  const records = matches.map((match) => ({ ...match.profile, match }))
  return filterAndSort(records, filters, ({ name }) => [name]).map(({ match }) => match)
}
