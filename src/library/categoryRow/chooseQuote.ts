import type { CategoryInfo } from '@/library/loading/CategoryInfo'

type Quote = CategoryInfo['quotes'][number]

const chosen = new Map<string, Quote>()

/** Any of the quotes, and the same one from then on: a longer one would move the page below it. */
export function chooseQuote(category: string, quotes: readonly Quote[] = []): Quote | undefined {
  const earlier = quotes.find(({ quote }) => quote === chosen.get(category)?.quote)
  const quote = earlier ?? quotes[Math.round(Math.random() * (quotes.length - 1))]
  if (quote) chosen.set(category, quote)
  return quote
}
