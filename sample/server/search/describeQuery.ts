/*
 * Combines the folded words of a query with the spellings found in a book. Phrases appear only as
 * `quotes`.
 */
import type { SearchQuery } from '@/search/SearchPassage'
import type { ParsedQuery } from './parseQuery'
import { foldWord } from './terms'
import type { BookFinds } from './TextIndex'

export const describeQuery = (
  { standAloneWords, quotes }: Pick<BookFinds, 'standAloneWords' | 'quotes'>,
  { words }: ParsedQuery,
): SearchQuery => ({ stems: words.map(foldWord), standAloneWords, quotes })
