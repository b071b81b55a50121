import { orderBy } from 'es-toolkit'
import { listAllBooks } from '../files/listAllBooks'
import type { Services } from '../Services'
import type { Account } from '../state/SampleState'

/**
 * The id of a book that does not exist. On a real server, suggestions can contain books that are no longer in the
 * catalogue, so the application has to cope with them.
 */
const withdrawnBookId = 'a-withdrawn-book'

const SUGGESTION_COUNT = 4

/**
 * Returns the ids of the English books whose difficulty is closest to the user's level, followed by `withdrawnBookId`.
 * Returns an empty list if the user has not taken an assessment.
 */
export function suggestBooks(
  { assessmentResults = [] }: Account,
  { publications }: Pick<Services, 'publications'>,
): string[] {
  const latestResult = assessmentResults.at(-1)
  if (!latestResult) return []
  const level = Math.floor(latestResult.bookLevel)
  const books = listAllBooks(publications.getCatalogue()).filter(({ language }) => language === 'en')
  const closestFirst = orderBy(
    books,
    [({ difficulty }) => Math.abs(difficulty - level), 'difficulty'],
    ['asc', 'asc'],
  )
  return [...closestFirst.slice(0, SUGGESTION_COUNT).map(({ id }) => id), withdrawnBookId]
}
