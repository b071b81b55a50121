import type { CategoryInfo } from '@/library/loading/CategoryInfo'

type Quote = CategoryInfo['quotes'][number]

/** The quotes that were chosen before, by category. */
const chosenQuotes = new Map<string, Quote>()

/**
 * Chooses a random quote for a category, and returns the same one from then on: a longer quote would move the rows below
 * it. If there are new quotes without it, chooses again.
 */
export function chooseQuote(category: string, quotes: readonly Quote[] = []): Quote | undefined {
  const previousQuote = quotes.find(({ quote }) => quote === chosenQuotes.get(category)?.quote)
  const quote = previousQuote ?? quotes[Math.round(Math.random() * (quotes.length - 1))]
  if (quote) chosenQuotes.set(category, quote)
  return quote
}
