import type { SearchQuery } from '@/search/SearchPassage'
import type { ParsedQuery } from './parseQuery'
import { normalizeWord } from './terms'
import type { BookMatches } from './TextIndex'

/** Returns the words that the reader highlights in a book after a search. */
export const toSearchQuery = (
  { standAloneWords, quotes }: Pick<BookMatches, 'standAloneWords' | 'quotes'>,
  { words }: ParsedQuery,
): SearchQuery => ({ stems: words.map(normalizeWord), standAloneWords, quotes })
