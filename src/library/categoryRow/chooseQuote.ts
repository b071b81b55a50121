import type { CategoryInfo } from '@/library/loading/CategoryInfo'

type Quote = CategoryInfo['quotes'][number]

/** The quotes that were chosen before, by category. */
const chosenQuotes = new Map<string, Quote>()

/**
 * Returns a random quote for a category. Later calls return the same quote, because a longer one would move the rows
 * below it. If `quotes` no longer contains it, chooses another one.
 */
export function chooseQuote(category: string, quotes: readonly Quote[] = []): Quote | undefined {
  const previousQuote = quotes.find(({ quote }) => quote === chosenQuotes.get(category)?.quote)
  // With `Math.round`, the first and the last quote are chosen half as often as each of the others.
  const quote = previousQuote ?? quotes[Math.round(Math.random() * (quotes.length - 1))]
  if (quote) chosenQuotes.set(category, quote)
  return quote
}
