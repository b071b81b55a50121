import { escapeText, safeWebLink } from '@/core/SafeMarkup'
import type { WikiExplanation } from '@/dictionary/lookup/ExploreData'

/** The note that is made of an article. */
export function createWikiNote({ term, fullExplanation, wikiUrl }: Partial<WikiExplanation>): string {
  if (!term) return ''
  const text = fullExplanation?.trim()
  const address = escapeText(safeWebLink(wikiUrl ?? '') ?? '')
  return [
    `<p>${escapeText(term)}</p>`,
    text && `<p>${escapeText(text)}</p>`,
    address && `<a href="${address}">${address}</a>`,
  ]
    .filter(Boolean)
    .join('')
}
