import { orderBy } from 'es-toolkit'
import { listAllBooks } from '../files/listAllBooks'
import type { Services } from '../Services'
import type { Account } from '../state/SampleState'

/** Catalogue and suggestions change at different times: a client meets ids that it does not know. */
const withdrawnBook = 'a-withdrawn-book'

const SUGGESTED = 4

/** The ids of the English books nearest to the level that the vocabulary test has found; none without a test. */
export function suggestBooks(
  { assessmentResults = [] }: Account,
  { publications }: Pick<Services, 'publications'>,
): string[] {
  const latest = assessmentResults.at(-1)
  if (!latest) return []
  const level = Math.floor(latest.bookLevel)
  const books = listAllBooks(publications.getCatalogue()).filter(({ language }) => language === 'en')
  const nearest = orderBy(
    books,
    [({ difficulty }) => Math.abs(difficulty - level), 'difficulty'],
    ['asc', 'asc'],
  )
  return [...nearest.slice(0, SUGGESTED).map(({ id }) => id), withdrawnBook]
}
